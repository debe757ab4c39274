import { Button } from '@mantine/core';
import { useState } from 'react';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { TodayActions } from '../actions/todayActions';
import { RowLead } from '../cards/RowLead';
import { TodayCard } from '../cards/TodayCard';
import type { YouAnswer } from '../homeSchemas';
import { CelebrationRow } from './CelebrationRow';
import { formatDateRange } from './formatDateRange';
import { MomentRow } from './MomentRow';
import { RecognizeDialog } from './RecognizeDialog';
import { pluralKey } from './weekLineText';
import styles from './you.module.css';

interface KindMomentsCardProps {
  you: YouAnswer;
  online: boolean;
  onMessage: (userId: number) => void;
  onRecognize: TodayActions['onRecognize'];
}

type Recognition = NonNullable<YouAnswer['recognition']>;
type Suggested = NonNullable<YouAnswer['recognize']>;

const MOST_ROWS = 3;

function RecognitionRow({ recognition: { count, items } }: { recognition: Recognition }) {
  const [first] = items;
  if (!first) return null;
  const name = first.from_name ?? '';
  return (
    <MomentRow lead={<RowLead name={name} photo={first.from_photo} icon="award" />} note={first.message}>
      {count > 1
        ? translateFormat('home_recognized_more', { name, count: count - 1 })
        : translateFormat('home_recognized', { name })}
    </MomentRow>
  );
}

function suggestionText({ name, reason, days_since: days, anniversary_on: date, years }: Suggested): string {
  if (reason === 'anniversary' && date) {
    const values = { name, years: years ?? '', date: formatDateRange(date, date) };
    return pluralKey('home_recognize_anniversary', years ?? 0, values);
  }
  return days
    ? translateFormat('home_recognize_not_lately', { name, days })
    : translateFormat('home_recognize_never', { name });
}

function SuggestionRow({
  suggested,
  online,
  onRecognize,
}: { suggested: Suggested } & Pick<KindMomentsCardProps, 'online' | 'onRecognize'>) {
  // Whom the dialog is about stays, whatever is suggested by then.
  const [recipient, setRecipient] = useState<Suggested | null>(null);
  const close = () => setRecipient(null);
  return (
    <>
      <MomentRow
        lead={<RowLead name={suggested.name} photo={suggested.photo} />}
        button={
          <Button
            size="compact-sm"
            fz="xs"
            variant="default"
            disabled={!online}
            onClick={() => setRecipient(suggested)}
          >
            {translator.__('home_recognize')}
          </Button>
        }
      >
        {suggestionText(suggested)}
      </MomentRow>
      {recipient && (
        <RecognizeDialog
          name={recipient.name}
          onClose={close}
          onSend={async (text, key) => {
            const answer = await onRecognize(recipient.user_id, text, key);
            if (answer.ok) close();
            return answer;
          }}
        />
      )}
    </>
  );
}

/** Thanks received, somebody to thank, and whom to congratulate. */
export function KindMomentsCard({ you, online, onMessage, onRecognize }: KindMomentsCardProps) {
  const { recognition, recognize: suggested, celebrations } = you;
  const hasRecognition = Boolean(recognition?.items.length);
  const room = MOST_ROWS - Number(hasRecognition) - Number(Boolean(suggested));
  const all = celebrations?.items ?? [];
  const shown = all.slice(0, room);
  const more = all.length - shown.length + (celebrations?.more ?? 0);
  if (!hasRecognition && !suggested && shown.length === 0) return null;
  return (
    <TodayCard title={translator.__('home_kind_moment')}>
      {recognition && <RecognitionRow recognition={recognition} />}
      {suggested && <SuggestionRow {...{ suggested, online, onRecognize }} />}
      {shown.map((celebration) => (
        <CelebrationRow key={`${celebration.kind} ${celebration.user_id}`} {...{ celebration, onMessage }} />
      ))}
      {more > 0 && <p className={styles.line}>{translateFormat('home_celebrations_more', { count: more })}</p>}
    </TodayCard>
  );
}

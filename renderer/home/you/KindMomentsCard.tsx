/*
 * Builds the card with thanks received, a colleague to thank, and celebrations. KindMomentsCard
 * first reserves a row for each of the first two that is present, then fills the rest with
 * celebrations and counts those left over. The rows turn the data into text, and clicks go back to
 * the parent through `onMessage` and `onRecognize`.
 */
import { Button } from '@mantine/core';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { RowLead } from '../cards/RowLead';
import { TodayCard } from '../cards/TodayCard';
import type { YouAnswer } from '../homeSchemas';
import { CelebrationRow } from './CelebrationRow';
import { formatDateRange } from './formatDateRange';
import { MomentRow } from './MomentRow';
import { pluralKey } from './weekLineText';
import styles from './you.module.css';

interface KindMomentsCardProps {
  you: YouAnswer;
  online: boolean;
  onMessage: (userId: number) => void;
  onRecognize: (colleague: Suggested) => void;
}

type Recognition = NonNullable<YouAnswer['recognition']>;
export type Suggested = NonNullable<YouAnswer['recognize']>;

/**
 * Limits the rows of all three kinds together. The line that counts further celebrations comes on
 * top of this.
 */
const MOST_ROWS = 3;

/**
 * Quotes the first item and sums up the others by number: with a `count` of 3, the text names the
 * first sender and 2 more.
 */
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

/**
 * An anniversary without a date falls through to the texts about the last thanks. A missing
 * `days_since` gives the text for a colleague who was never thanked.
 */
function suggestionText({ name, reason, days_since: days, anniversary_on: date, years }: Suggested): string {
  if (reason === 'anniversary' && date) {
    // The same date is passed as start and end, because the anniversary is a single day.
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
  return (
    <MomentRow
      lead={<RowLead name={suggested.name} photo={suggested.photo} />}
      button={
        <Button size="compact-sm" fz="xs" variant="default" disabled={!online} onClick={() => onRecognize(suggested)}>
          {translator.__('home_recognize')}
        </Button>
      }
    >
      {suggestionText(suggested)}
    </MomentRow>
  );
}

/** Shows received thanks, a colleague to thank, and birthdays and anniversaries. */
export function KindMomentsCard({ you, online, onMessage, onRecognize }: KindMomentsCardProps) {
  const { recognition, recognize: suggested, celebrations } = you;
  const hasRecognition = Boolean(recognition?.items.length);
  // At least 1, because the two other kinds take one row each. The `slice` below therefore never
  // gets a negative end, which would cut items from the end of the list instead.
  const room = MOST_ROWS - Number(hasRecognition) - Number(Boolean(suggested));
  const all = celebrations?.items ?? [];
  const shown = all.slice(0, room);
  // Adds the celebrations that found no room to those that the answer only counts. With 4 items, a
  // `room` of 1 and `celebrations.more` of 2, this is 3 + 2 = 5.
  const more = all.length - shown.length + (celebrations?.more ?? 0);
  if (!hasRecognition && !suggested && shown.length === 0) return null;
  return (
    <TodayCard title={translator.__('home_kind_moment')}>
      {recognition && <RecognitionRow recognition={recognition} />}
      {suggested && <SuggestionRow suggested={suggested} online={online} onRecognize={onRecognize} />}
      {shown.map((celebration) => (
        <CelebrationRow
          key={`${celebration.kind} ${celebration.user_id}`}
          celebration={celebration}
          onMessage={onMessage}
        />
      ))}
      {more > 0 && <p className={styles.line}>{translateFormat('home_celebrations_more', { count: more })}</p>}
    </TodayCard>
  );
}

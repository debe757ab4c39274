/*
 * Turns the lines of a weekly summary into sentences and lists them in a card that can be closed.
 * The card renders nothing if no line yields a sentence. The first time, it adds a note with a
 * lock icon, and a celebration follows below the list if there is one.
 */
import { Lock, X } from 'lucide-react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { TodayCard } from '../cards/TodayCard';
import type { YouAnswer } from '../homeSchemas';
import type { WeekView } from '../todayModel';
import { CelebrationRow } from './CelebrationRow';
import { weekLineText } from './weekLineText';
import styles from './you.module.css';

interface WeekSummaryCardProps extends WeekView {
  you: YouAnswer | null;
  onClose: () => void;
  onMessage?: (userId: number) => void;
}

const MOST_LINES = 5;

/** The weekly summary. Shown until the user closes it or it expires. */
export function WeekSummaryCard({ lines, firstTime, you, onClose, onMessage }: WeekSummaryCardProps) {
  // Removes the lines without a sentence before cutting the list, so that they don't take up
  // places: of seven lines with two nulls, the other five are all shown.
  const texts = lines
    .map(weekLineText)
    .filter((text) => text !== null)
    .slice(0, MOST_LINES);
  // A celebration alone doesn't keep the card open, because this check comes before it is read.
  if (texts.length === 0) return null;
  const celebration = you?.celebrations?.items[0];
  const close = translator.__('home_week_close');
  return (
    <TodayCard
      title={translator.__('home_week_title')}
      action={
        <button
          type="button"
          className={`${controls.iconButton} ${controls.small}`}
          title={close}
          aria-label={close}
          onClick={onClose}
        >
          <Icon icon={X} size={16} />
        </button>
      }
    >
      {firstTime && (
        <p className={styles.line}>
          <Icon icon={Lock} size={13} /> {translator.__('home_week_only_you')}
        </p>
      )}
      <ul className={styles.week}>
        {texts.map((text) => (
          <li key={text}>{text}</li>
        ))}
      </ul>
      {celebration && (
        <div className={styles.divided}>
          <CelebrationRow celebration={celebration} onMessage={onMessage} />
        </div>
      )}
    </TodayCard>
  );
}

import { DateTime } from '../../foundation/dates/DateTime';
import styles from './MessageList.module.css';

/** Shown above the first message of a day. */
export function DateSeparatorLine({ at }: { at: number }) {
  return (
    <div className={`date-separator ${styles.date}`}>
      <span className="date-separator-line" />
      <time>{new DateTime(at).showDate()}</time>
    </div>
  );
}

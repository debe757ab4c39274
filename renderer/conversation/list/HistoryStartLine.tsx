/*
 * Renders a note about the start of the history, but only once `historyStartReached` is true and
 * `historyStartLabel` returns a text for the given retention and creation time; otherwise it
 * renders nothing.
 */
import { historyStartLabel } from '../../chats/wording/historyStartLabel';
import styles from './MessageList.module.css';

interface HistoryStartLineProps {
  retentionDays?: number | null;
  roomCreatedAt?: number | null;
  historyStartReached: boolean;
}

export function HistoryStartLine({ retentionDays, roomCreatedAt = null, historyStartReached }: HistoryStartLineProps) {
  const text = historyStartReached ? historyStartLabel({ retentionDays, roomCreatedAt }) : null;
  if (!text) return null;
  return (
    <p role="note" className={`system-msg ${styles.notice}`} data-testid="history-start-line">
      {text}
    </p>
  );
}

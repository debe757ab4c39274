import { DAY_MS } from '../../../common/durations';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { countLabel } from './countLabel';

const DAYS_OF_YEAR = 365;

const periodLabel = (days: number): string =>
  days % DAYS_OF_YEAR === 0
    ? countLabel(days / DAYS_OF_YEAR, 'chat_retention_one_year', 'chat_retention_n_years')
    : countLabel(days, 'chat_retention_one_day', 'chat_retention_n_days');

/** Returns a text that says after how long the company deletes messages. Null when the company keeps all messages. */
export const retentionLine = (days: number | null | undefined): string | null =>
  days && days > 0 ? fillTemplate('chat_retention_line', { period: periodLabel(days) }) : null;

interface HistoryStart {
  retentionDays?: number | null;
  roomCreatedAt?: number | null;
  now?: number;
}

/**
 * Returns the text above a room's oldest message: either that the conversation begins here, or after how long the
 * company deletes messages.
 */
export function historyStartLabel({ retentionDays, roomCreatedAt, now = Date.now() }: HistoryStart): string | null {
  if (roomCreatedAt == null || !Number.isFinite(roomCreatedAt)) return null;
  if (retentionDays && retentionDays > 0 && now - roomCreatedAt > retentionDays * DAY_MS) {
    return fillTemplate('chat_history_start_older', { period: periodLabel(retentionDays) });
  }
  return translator.__('chat_history_start_beginning');
}

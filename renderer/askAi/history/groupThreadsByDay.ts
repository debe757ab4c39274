import { formatInZone } from '../../foundation/dates/formatInZone';
import { getUserTimeZone } from '../../foundation/dates/timeZones';
import type { AskAiThread } from '../records/askAiRecords';

/**
 * The threads that have a title, under the days on which they were last spoken in. Those without a known time stand under
 * the empty text.
 */
export function groupThreadsByDay(threads: readonly AskAiThread[]): Map<string, AskAiThread[]> {
  const days = new Map<string, AskAiThread[]>();
  for (const thread of threads) {
    if (!thread.title) continue;
    const time = thread.lastMessageAt ?? thread.updatedAt ?? '';
    const day = formatInZone(time, getUserTimeZone(), { year: 'numeric', month: 'long', day: 'numeric' });
    days.set(day, [...(days.get(day) ?? []), thread]);
  }
  return days;
}

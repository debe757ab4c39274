import { formatInZone } from '../../foundation/dates/formatInZone';
import { getUserTimeZone } from '../../foundation/dates/timeZones';
import type { AskAiThread } from '../records/askAiRecords';

/**
 * Groups conversations by the day of their last message. The key is the day, or empty when the time is unknown.
 * Conversations without a title are left out.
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

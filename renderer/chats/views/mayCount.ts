import { isBeingRead } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';

type Counted = 'threads' | 'mentions';

/** The readings that bring the numbers of unread threads and mentions. */
export const countReadings = { threads: '[chatViews/badge]', mentions: '[chatViews/mentions-badge]' } as const;

const counts = { threads: 'unreadThreadCount', mentions: 'unreadMentionCount' } as const;

/**
 * Whether a room that was read, changed or left may have had some that count. Where none do, an answer that is under way may
 * still tell of some, since it may be older.
 */
export function mayCount({ chatViews }: RootState, counted: Counted): boolean {
  const isListRead = chatViews.open === counted || chatViews[counted].status === 'loading';
  return chatViews[counts[counted]] > 0 || isListRead || isBeingRead(countReadings[counted]);
}

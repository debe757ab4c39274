import { isBeingRead } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';

type Counted = 'threads' | 'mentions';

/**
 * Keys of the requests for the numbers of unread threads and mentions. `isBeingRead` is true for a key while its
 * request is running.
 */
export const countReadings = { threads: '[chatViews/badge]', mentions: '[chatViews/mentions-badge]' } as const;

const counts = { threads: 'unreadThreadCount', mentions: 'unreadMentionCount' } as const;

/**
 * True when the number of unread threads or mentions must be loaded again after a change in a room. This isn't needed
 * while the number is 0 and not being loaded.
 */
export function mayCount({ chatViews }: RootState, counted: Counted): boolean {
  const isListRead = chatViews.open === counted || chatViews[counted].status === 'loading';
  return chatViews[counts[counted]] > 0 || isListRead || isBeingRead(countReadings[counted]);
}

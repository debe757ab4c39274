import { isBeingRead } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';

type Counted = 'threads' | 'mentions';

/**
 * Names of the requests for the numbers of unread threads and mentions. `isBeingRead(name)` is true while such a
 * request runs.
 */
export const countReadings = { threads: '[chatViews/badge]', mentions: '[chatViews/mentions-badge]' } as const;

const counts = { threads: 'unreadThreadCount', mentions: 'unreadMentionCount' } as const;

/**
 * True when a change in a room can affect the number of unread threads or mentions. False if it is 0, unless it is
 * being loaded or its list is open.
 */
export function mayCount({ chatViews }: RootState, counted: Counted): boolean {
  const isListRead = chatViews.open === counted || chatViews[counted].status === 'loading';
  return chatViews[counts[counted]] > 0 || isListRead || isBeingRead(countReadings[counted]);
}

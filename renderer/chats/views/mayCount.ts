import { isBeingRead } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';

type Counted = 'threads' | 'mentions';

/** Names under which `isBeingRead` finds the running requests for the numbers of unread threads and mentions. */
export const countReadings = { threads: '[chatViews/badge]', mentions: '[chatViews/mentions-badge]' } as const;

const counts = { threads: 'unreadThreadCount', mentions: 'unreadMentionCount' } as const;

/**
 * Returns false when a change in a room can't affect the number of unread threads or mentions, so that no request is
 * needed. While a request is running, the shown number may be outdated, so the result is true.
 */
export function mayCount({ chatViews }: RootState, counted: Counted): boolean {
  const isListRead = chatViews.open === counted || chatViews[counted].status === 'loading';
  return chatViews[counts[counted]] > 0 || isListRead || isBeingRead(countReadings[counted]);
}

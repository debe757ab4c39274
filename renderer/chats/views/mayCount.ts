import { isBeingRead } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';

type Counted = 'threads' | 'mentions';

/** Names of the requests that load the numbers of unread threads and mentions. */
export const countReadings = { threads: '[chatViews/badge]', mentions: '[chatViews/mentions-badge]' } as const;

const counts = { threads: 'unreadThreadCount', mentions: 'unreadMentionCount' } as const;

/**
 * Returns true when a change in a room can affect the number of unread threads or mentions. Even if the number is 0,
 * the response to a running request may be older than the change.
 */
export function mayCount({ chatViews }: RootState, counted: Counted): boolean {
  const isListRead = chatViews.open === counted || chatViews[counted].status === 'loading';
  return chatViews[counts[counted]] > 0 || isListRead || isBeingRead(countReadings[counted]);
}

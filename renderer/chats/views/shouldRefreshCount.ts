import { isBeingLoaded } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';

type Counted = 'threads' | 'mentions';

/**
 * Names of the requests that load the numbers of unread threads and mentions. `isBeingLoaded(name)` is true while the
 * request is running.
 */
export const countRequestNames = { threads: '[chatViews/badge]', mentions: '[chatViews/mentions-badge]' } as const;

const counts = { threads: 'unreadThreadCount', mentions: 'unreadMentionCount' } as const;

/**
 * True when the number of unread threads or mentions must be loaded again after an event that could lower it. False
 * when the number is 0, unless it is being loaded or its list is open.
 */
export function shouldRefreshCount({ chatViews }: RootState, counted: Counted): boolean {
  const isListOpenOrLoading = chatViews.open === counted || chatViews[counted].status === 'loading';
  return chatViews[counts[counted]] > 0 || isListOpenOrLoading || isBeingLoaded(countRequestNames[counted]);
}

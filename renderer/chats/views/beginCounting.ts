import { type Asked, askedNow } from '../../foundation/session/ChangeLog';
import type { AppThunk } from '../../foundation/store/store';
import { chatViewsActions as actions } from './chatViewsSlice';

const loaded = {
  unreadThreads: actions.unreadThreadCountLoaded,
  allThreads: actions.threadsTotalCountLoaded,
  unreadMentions: actions.unreadMentionCountLoaded,
};
type Counted = keyof typeof loaded;

/** When the shown value of each count was requested, keyed by the name of the count. */
const taken = new Map<Counted, Asked>();

/**
 * Call this right before a request whose response contains counts. Responses may arrive in another order than their
 * requests, so the returned function ignores an outdated count.
 */
export function beginCounting() {
  const asked = askedNow();
  return (counted: Counted, count: unknown): AppThunk =>
    (dispatch) => {
      if (typeof count !== 'number' || asked < (taken.get(counted) ?? 0)) return;
      taken.set(counted, asked);
      dispatch(loaded[counted](count));
    };
}

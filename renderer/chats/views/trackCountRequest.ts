import { nextRequestNumber, type RequestNumber } from '../../foundation/session/ChangeLog';
import type { AppThunk } from '../../foundation/store/store';
import { chatViewsActions as actions } from './chatViewsSlice';

const loaded = {
  unreadThreads: actions.unreadThreadCountLoaded,
  allThreads: actions.threadsTotalCountLoaded,
  unreadMentions: actions.unreadMentionCountLoaded,
};
type Counted = keyof typeof loaded;

/** Shows when the displayed numbers were requested. Keyed by their names, for example `unreadThreads`. */
const taken = new Map<Counted, RequestNumber>();

/**
 * Prevents a late response from replacing a newer number. Call this right before the request, and pass each number in
 * the response to the returned function.
 */
export function trackCountRequest() {
  const asked = nextRequestNumber();
  return (counted: Counted, count: unknown): AppThunk =>
    (dispatch) => {
      if (typeof count !== 'number' || asked < (taken.get(counted) ?? 0)) return;
      taken.set(counted, asked);
      dispatch(loaded[counted](count));
    };
}

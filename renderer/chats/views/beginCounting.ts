import { type Asked, askedNow } from '../../foundation/session/ChangeLog';
import type { AppThunk } from '../../foundation/store/store';
import { chatViewsActions as actions } from './chatViewsSlice';

const loaded = {
  unreadThreads: actions.unreadThreadCountLoaded,
  allThreads: actions.threadsTotalCountLoaded,
  unreadMentions: actions.unreadMentionCountLoaded,
};
type Counted = keyof typeof loaded;

/** For each number, when its latest answer was asked for. */
const taken = new Map<Counted, Asked>();

/**
 * To be called right before something is asked whose answer tells numbers too. Lists tell the same ones as what only
 * counts, and the older answer may come last.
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

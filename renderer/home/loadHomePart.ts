import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../foundation/store/store';
import { toAppRequestError } from '../server/appRequest';
import { homeAccountKey } from './homeAccountKey';
import { type HomePart, homeActions } from './homeSlice';

const isSeen = ({ navigation }: RootState): boolean =>
  navigation.showHomePanel && document.visibilityState === 'visible';

/** Reads one part of Today anew. Of several readings the answer of the last one counts. */
export const loadHomePartAsync =
  (part: HomePart): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    if (!stillSignedIn()) return;
    const reading = { account: homeAccountKey(getState()), part, request: crypto.randomUUID() };
    const isWanted = () => stillSignedIn() && homeAccountKey(getState()) === reading.account;
    dispatch(homeActions.started(reading));
    try {
      // The page's first files need no more of Today than whether it is to be read.
      const { homeService } = await import('./homeService');
      const data = await homeService[part](getState().auth.sessionId);
      if (!isWanted()) return;
      dispatch(homeActions.received({ ...reading, data, now: Date.now() }));
      const { updatedAt, loading } = getState().home[part];
      // The part was changed while it was read.
      if (updatedAt === 0 && !loading && isSeen(getState())) await dispatch(loadHomePartAsync(part));
    } catch (failure) {
      const { message, isForbidden: forbidden } = toAppRequestError(failure);
      if (!isWanted()) return;
      dispatch(homeActions.failed({ ...reading, error: message, forbidden }));
    }
  };

/** Something has changed of a part that was read before. It is read at once where the person sees it, else when they do. */
export const refreshHomePart =
  (part: HomePart): AppThunk =>
  (dispatch, getState) => {
    const { data, loading } = getState().home[part];
    if (!data && !loading) return;
    dispatch(homeActions.stale(part));
    if (!loading && isSeen(getState())) void dispatch(loadHomePartAsync(part));
  };

/** What waits for the person was decided, or more has come. */
export const refreshHomeAttention = () => refreshHomePart('attention');

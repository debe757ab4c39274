import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../foundation/store/store';
import { toAppRequestError } from '../server/appRequest';
import { homeAccountKey } from './homeAccountKey';
import { type HomePart, homeActions } from './homeSlice';

const isSeen = ({ navigation }: RootState): boolean =>
  navigation.showHomePanel && document.visibilityState === 'visible';

/** Loads a part of the Today panel. If this is called several times, only the response to the last request is used. */
export const loadHomePartAsync =
  (part: HomePart): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    if (!stillSignedIn()) return;
    const reading = { account: homeAccountKey(getState()), part, request: crypto.randomUUID() };
    const isWanted = () => stillSignedIn() && homeAccountKey(getState()) === reading.account;
    dispatch(homeActions.started(reading));
    try {
      // The code that sends the requests is loaded only now, because the page doesn't need it to start.
      const { homeService } = await import('./homeService');
      const data = await homeService[part](getState().auth.sessionId);
      if (!isWanted()) return;
      dispatch(homeActions.received({ ...reading, data, now: Date.now() }));
      const { updatedAt, loading } = getState().home[part];
      // The part has changed on the server during the request, so it is loaded again.
      if (updatedAt === 0 && !loading && isSeen(getState())) await dispatch(loadHomePartAsync(part));
    } catch (failure) {
      const { message, isForbidden: forbidden } = toAppRequestError(failure);
      if (!isWanted()) return;
      dispatch(homeActions.failed({ ...reading, error: message, forbidden }));
    }
  };

/**
 * Called when a part has changed on the server. Loads it immediately if Today is visible, otherwise when the user opens
 * Today.
 */
export const refreshHomePart =
  (part: HomePart): AppThunk =>
  (dispatch, getState) => {
    const { data, loading } = getState().home[part];
    if (!data && !loading) return;
    dispatch(homeActions.stale(part));
    if (!loading && isSeen(getState())) void dispatch(loadHomePartAsync(part));
  };

/** Called when an approval request has arrived or was decided, and when the app may have missed such an event. */
export const refreshHomeAttention = () => refreshHomePart('attention');

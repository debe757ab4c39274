import { moveRows } from '../foundation/inputGuard/movedRows';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { homeAccountKey } from '../home/homeAccountKey';
import { toAppRequestError } from '../server/appRequest';
import { fetchCalendarConfig, fetchCalendarRange } from './calendarService';
import { calendarActions, calendarRangeKey } from './calendarSlice';

type Range = [source: string, from: string, to: string];

/**
 * Loads the events of a calendar between two dates or, without arguments, the configuration. `to` is the first day
 * after the range.
 */
export const loadCalendarAsync =
  (...range: Range | []): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    if (!stillSignedIn()) return;
    const own = { account: homeAccountKey(getState()), request: crypto.randomUUID() };
    const key = range.length ? calendarRangeKey(...range) : 'config';
    const isWanted = () => stillSignedIn() && homeAccountKey(getState()) === own.account;
    const token = getState().auth.sessionId;
    dispatch(calendarActions.started({ ...own, key }));
    try {
      const action = range.length
        ? calendarActions.received({ ...own, key, data: await fetchCalendarRange(token, ...range) })
        : calendarActions.configured({ ...own, data: await fetchCalendarConfig(token) });
      // Otherwise, a click could open the next event when a cancelled one disappears from a list.
      if (isWanted()) moveRows(() => dispatch(action));
    } catch (failure) {
      const { message, isForbidden: forbidden } = toAppRequestError(failure);
      if (!isWanted()) return;
      dispatch(calendarActions.failed({ ...own, key, error: message, forbidden }));
    }
  };

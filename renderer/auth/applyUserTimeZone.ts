/*
 * Keeps the user's time zone the same in the saved `Conf` and in the store. It writes to storage
 * only if the saved value differs, but updates the store if either one was out of date.
 */
import { Conf } from '../foundation/config/Conf';
import type { AppThunk } from '../foundation/store/store';
import { configSuccess } from './authCreators';

/**
 * Returns the text untrimmed, so ' UTC ' keeps its spaces, while '  ' or a number gives the
 * fallback.
 */
export const nonEmptyOr = <Fallback>(value: unknown, fallback: Fallback): string | Fallback =>
  typeof value === 'string' && value.trim() ? value : fallback;

/** Returns true when the time zone has changed. */
export const applyUserTimeZone =
  (zone: unknown): AppThunk<boolean> =>
  (dispatch, getState) => {
    const UserTimeZone = nonEmptyOr(zone, '').trim();
    if (!UserTimeZone) return false;
    const stored = Conf.Get();
    if (stored.UserTimeZone === UserTimeZone && getState().auth.conf.UserTimeZone === UserTimeZone) return false;
    if (stored.UserTimeZone !== UserTimeZone) {
      stored.UserTimeZone = UserTimeZone;
      stored.Save();
    }
    dispatch(configSuccess({ UserTimeZone }));
    return true;
  };

import { getDomainConfigAsync } from '../auth/domainConfig/getDomainConfigAsync';
import { getMe } from '../auth/profile/getMe';
import { selectBootstrapSettled } from '../bootstrap/bootstrapSelectors';
import { hydrateDesktopBootstrap } from '../bootstrap/hydrateDesktopBootstrap';
import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';

export const refreshConfigAndMe = (): AppThunk => (dispatch) => {
  log.info('[navigation actions]: refreshConfigAndMe');
  void dispatch(getMe());
  void dispatch(getDomainConfigAsync(false));
};

/** Brings everything that is on screen up to date, after a sleep or an outage. */
export const refreshCurrentData = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  try {
    log.info('[navigation actions]: refreshCurrentData Start');
    if (!selectBootstrapSettled(getState()) && getState().auth.sessionId) await dispatch(hydrateDesktopBootstrap());
    dispatch(refreshConfigAndMe());
    log.info('[navigation actions]: refreshCurrentData End');
  } catch (failure) {
    log.error('[navigation]', (failure as Error)?.message);
  }
};

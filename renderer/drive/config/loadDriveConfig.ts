import { MINUTE_MS } from '../../../common/durations';
import { isWithin } from '../../../common/isWithin';
import { selectBootstrapAppConfig } from '../../bootstrap/bootstrapSelectors';
import { currentDomain } from '../../foundation/addresses';
import { log } from '../../foundation/log/log';
import { AppNav } from '../../foundation/session/AppNav';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { driveConfigSchema } from '../../server/apiSchemas/drive';
import { toDriveApiError } from '../service/driveRequest';
import { getDriveConfig } from '../service/driveService';
import { beginDriveWork } from '../state/beginDriveWork';
import { driveActions } from '../state/driveSlice';

const REFRESH_AFTER_MS = 5 * MINUTE_MS;

/** The time when the drive's settings were last read, keyed by account. */
const lastReads = new Map<string, number>();
atSessionEnd(() => lastReads.clear());

/**
 * Loads the drive's settings and finds out whether the user may open the drive. Uses the settings from the bootstrap
 * data if possible, which saves a request. `force` sends a request even if the settings are already known.
 */
export const loadDriveConfigAsync =
  (force = false): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { auth, drive } = getState();
    const domain = currentDomain();
    if (!AppNav.Get().useDrive || !auth.sessionId || !auth.currentUserId || !domain) return;
    const account = `${domain}:${auth.currentUserId}`;
    if (!force && drive.account === account && ['ready', 'loading', 'denied'].includes(drive.gate)) return;

    dispatch(driveActions.bootStarted(account));
    const { token, isCurrent } = beginDriveWork(getState);
    const section = force ? undefined : selectBootstrapAppConfig('drive')(getState());
    if (section === null) {
      dispatch(driveActions.gateFailed({ account, message: translator.__('drive_not_for_account'), denied: true }));
      return;
    }
    try {
      const config = driveConfigSchema.safeParse(section).data?.drive ?? (await getDriveConfig(token));
      if (!isCurrent()) return;
      lastReads.set(account, Date.now());
      dispatch(driveActions.configLoaded({ account, config }));
    } catch (failure) {
      if (!isCurrent()) return;
      const { message, isRefusal } = toDriveApiError(failure);
      dispatch(driveActions.gateFailed({ account, message, denied: isRefusal }));
    }
  };

export const reloadDriveConfigAsync = () => loadDriveConfigAsync(true);

/**
 * Reads the drive's settings again if the last successful read was at least five minutes ago, because an administrator
 * may have disabled the drive.
 */
export const refreshDriveConfigAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { token, account, isCurrent } = beginDriveWork(getState);
  if (getState().drive.gate !== 'ready' || !account || !token) return;
  const lastRead = lastReads.get(account) ?? 0;
  if (isWithin(REFRESH_AFTER_MS, lastRead)) return;
  // Set before the response arrives, so that a second call doesn't send another request.
  lastReads.set(account, Date.now());
  try {
    const config = await getDriveConfig(token);
    if (isCurrent()) dispatch(driveActions.configLoaded({ account, config }));
  } catch (failure) {
    if (isCurrent()) lastReads.set(account, lastRead);
    log.warn('[Drive/config]', `Settings not refreshed: ${toDriveApiError(failure).code}`);
  }
};

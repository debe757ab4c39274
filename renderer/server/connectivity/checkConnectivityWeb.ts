import { monotonicTime } from '../../../common/monotonicTime';
import { withCacheBuster } from '../../foundation/addresses';
import { isDesktopBuild, urlScheme } from '../../foundation/identity/appIdentity';
import { KV } from '../../foundation/KV';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { randomDelaySeconds, sleep } from '../../foundation/utils/timing';
import { apiEndpoints } from '../apiEndpoints';
import { isMaintenancePage } from '../transport/isMaintenancePage';
import { checkTimeStampUnderAMinute } from './checkTimeStampUnderAMinute';
import { serverMarked } from './commonSlice';
import { connectivityProbeUrl } from './connectivityProbeUrl';
import { noteResponse } from './noteResponse';
import { serverDownWatch, stopServerDownTimer } from './serverDownWatch';

const TIMEOUT_MS = 10_000;
const RETRY_MS = 3000;
const RETRY_DOWN_MS = 30_000;
const CHECK_INTERVAL_MS = 2000;

interface Probe {
  /** HTTP status. 500 can also mean that there was no response. */
  status: number;
  text: string;
}

/** The request is sent without credentials, because even a 401 proves that the server can be reached. */
async function probe(address: string): Promise<Probe> {
  try {
    const signal = AbortSignal.timeout(TIMEOUT_MS);
    const response = await fetch(withCacheBuster(address), { credentials: 'omit', cache: 'no-store', signal });
    return { status: response.status, text: await response.text() };
  } catch (error) {
    return { status: 500, text: String(error) };
  }
}

const isReachable = ({ status, text }: Probe) =>
  (status === 200 || (status >= 400 && status < 500)) && !isMaintenancePage(text);

const isMarkedDown = (state: RootState) => Boolean(state.common?.serverDown) || KV.isServerDown;
const isOffline = (state: RootState) => state.navigation?.isOnline === false;

function markUp(dispatch: AppDispatch, state: RootState): void {
  dispatch(lateBound.getNavigationActions().connectionChange(true));
  // `isMarkedDown` also checks `KV.isServerDown`, which blocks all requests. A sign-out resets only the store.
  if (!isMarkedDown(state)) return;
  stopServerDownTimer();
  KV.isServerDown = false;
  dispatch(serverMarked({ isDown: false }));
  noteResponse(true);
  log.info('[checkConnectivity]: connection up...');
}

let probeDelaying = false;
let retryTimer: ReturnType<typeof setTimeout> | undefined;

function retryWhileOffline(dispatch: AppDispatch, getState: () => RootState, waitMs: number): void {
  clearTimeout(retryTimer);
  retryTimer = setTimeout(() => {
    if (!isOffline(getState())) return;
    log.error('[_checkConnectivity]: From', waitMs / 1000, 'second Wait');
    void checkDesktop(dispatch, getState, false);
  }, waitMs);
}

/**
 * Checks the internet and, if that fails, the tenant's server. Either is enough to be online. While the server is
 * marked down, checks only the server.
 */
async function checkDesktop(dispatch: AppDispatch, getState: () => RootState, forced: boolean): Promise<void> {
  if (probeDelaying && !forced) return;
  // Before the first sign-in, no tenant is known, so the internet is checked instead.
  const tenant = getState().auth?.domain ? tenantProbeUrl(getState()) : connectivityProbeUrl;
  log.info('[s3Url]: = ', connectivityProbeUrl, '[zedavUrl]: = ', tenant);
  const wasDown = isMarkedDown(getState());
  const target = wasDown ? tenant : connectivityProbeUrl;
  if (wasDown && checkTimeStampUnderAMinute(serverDownWatch.serverDownMarks)) {
    // Waits for a random time. Otherwise, all clients would check the server at the same time after an outage and
    // overload it.
    probeDelaying = true;
    const seconds = randomDelaySeconds();
    log.info('[_checkConnectivity]: delay', target, 'by', seconds, 's');
    await sleep(seconds * 1000);
    probeDelaying = false;
  }
  const result = await probe(target);
  if (isReachable(result)) markUp(dispatch, getState());
  else if (isMarkedDown(getState())) retryWhileOffline(dispatch, getState, RETRY_DOWN_MS);
  else if (result.status >= 500) {
    log.info('[_checkConnectivity]: checkZedavUrl');
    if (isReachable(await probe(tenant))) markUp(dispatch, getState());
    else retryWhileOffline(dispatch, getState, isMarkedDown(getState()) ? RETRY_DOWN_MS : RETRY_MS);
  }
}

/**
 * Checks only the tenant's server, because the browser build can't check the internet separately. Doesn't retry: while
 * the server is marked down, `keepProbing` repeats the check.
 */
async function checkBrowser(dispatch: AppDispatch, getState: () => RootState): Promise<void> {
  const tenant = tenantProbeUrl(getState());
  log.info('[checkConnectivity common actions]: resolving ', tenant);
  const result = await probe(tenant);
  if (isReachable(result)) markUp(dispatch, getState());
  else log.error('[checkConnectivity common actions]: connection down...', result.text);
}

const tenantProbeUrl = (state: RootState) => `${urlScheme}://${state.auth?.domain}${apiEndpoints.chatV1.settings}`;

let nextCheckAt = 0;
let lateCheck: ReturnType<typeof setTimeout> | undefined;

/** True when the page waits for a successful check, because it is offline or the server is marked down. */
const needsCheck = (state: RootState) => isOffline(state) || isMarkedDown(state);

/**
 * Checks the connection at most once every `CHECK_INTERVAL_MS`. Calls that come too early are ignored, or delayed if the
 * page waits for a successful check.
 */
function checkSeldom(dispatch: AppDispatch, getState: () => RootState, forced: boolean): void {
  const waitMs = nextCheckAt - monotonicTime();
  if (waitMs <= 0) {
    nextCheckAt = monotonicTime() + CHECK_INTERVAL_MS;
    void checkDesktop(dispatch, getState, forced);
  } else if (needsCheck(getState())) {
    clearTimeout(lateCheck);
    lateCheck = setTimeout(() => needsCheck(getState()) && checkSeldom(dispatch, getState, forced), waitMs);
  }
}

/**
 * Checks the connection. The desktop build repeats this while it is offline. `forced` skips the random waiting time
 * after repeated outages.
 */
export const checkConnectivityWeb =
  (forced = false): AppThunk =>
  (dispatch, getState) => {
    if (!isDesktopBuild) {
      void checkBrowser(dispatch, getState);
      return;
    }
    if (forced) serverDownWatch.serverDownMarks.splice(0, Math.max(serverDownWatch.serverDownMarks.length - 2, 0));
    checkSeldom(dispatch, getState, forced);
  };

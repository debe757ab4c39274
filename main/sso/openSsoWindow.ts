import { type BrowserWindow, session } from 'electron';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { restrictNavigationToWeb } from '../links/restrictNavigationToWeb';
import { handlePermissionRequests } from '../permissions/handlePermissionRequests';
import { createSignInWindow } from './createSignInWindow';
import { beginSsoAttempt, completeSsoCallback, failSso, isExpectedState, isPending } from './ssoAttempt';
import { readCallback, type SsoCallback } from './ssoLoopback';

/**
 * The sign-in window has its own storage, so the user stays signed in with the identity provider until they sign out of
 * the app.
 */
const PARTITION = 'persist:sso';

/**
 * Reads the sign-in result from an address to which the identity provider redirects. Null when the address contains no
 * result for the app.
 */
function callbackFromAddress(address: string): SsoCallback | null {
  const url = URL.parse(address);
  if (!url) return null;
  const callback = readCallback(url.searchParams);
  if (url.pathname.endsWith('/mobile/sso-callback') || url.host === 'sso-callback') return callback;
  const { code, state, error } = callback;
  // Identity providers also send codes to each other. Only the app's own `state` value shows that a code is meant for
  // the app.
  return state && (code || error) && isExpectedState(state) ? callback : null;
}

export function openSsoWindow(address: string, state: string): void {
  const attempt = beginSsoAttempt(address, state);
  if (!attempt) return;
  hostLog.info('[sso] opening authorization URL in embedded window');
  handlePermissionRequests(session.fromPartition(PARTITION));
  const win = createSignInWindow(PARTITION);
  attempt.window = win;
  watchForCallback(win);
  // `watchForCallback` must come first. Otherwise, `restrictNavigationToWeb` would open the callback address in another
  // program.
  restrictNavigationToWeb(win.webContents);
  win.once('closed', () => {
    if (!isPending(attempt)) return;
    hostLog.info('[sso] embedded window closed by user before completion');
    failSso('cancelled');
  });
  win.loadURL(address).catch((error) => {
    // A redirect of the sign-in page causes the error `ERR_ABORTED`, but the sign-in continues.
    if (!isPending(attempt) || error?.code === 'ERR_ABORTED') return;
    hostLog.error(`[sso] embedded loadURL failed: ${stackOf(error)}`);
    failSso();
  });
}

function watchForCallback(win: BrowserWindow): void {
  const intercept = (address: string, stopLoad?: () => void) => {
    const callback = callbackFromAddress(address);
    if (!callback) return;
    stopLoad?.();
    hostLog.info('[sso] embedded callback intercepted');
    completeSsoCallback(callback);
  };
  win.webContents.on('will-redirect', (event) => intercept(event.url, () => event.preventDefault()));
  win.webContents.on('will-navigate', (event) => intercept(event.url, () => event.preventDefault()));
  win.webContents.on('did-navigate', (_event, address) => intercept(address));
}

/** Signs the user out of the identity provider, but only in the app's own sign-in window and not in the browser. */
export async function clearSsoSession(): Promise<void> {
  try {
    const partition = session.fromPartition(PARTITION);
    await partition.clearStorageData();
    await partition.clearCache();
    hostLog.info('[sso] cleared embedded SSO session partition');
  } catch (error) {
    hostLog.error(`[sso] clearSsoSession failed: ${stackOf(error)}`);
  }
}

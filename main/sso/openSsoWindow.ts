import { type BrowserWindow, session } from 'electron';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { keepToWeb } from '../links/keepToWeb';
import { handlePermissionRequests } from '../permissions/handlePermissionRequests';
import { createSignInWindow } from './createSignInWindow';
import { beginSsoAttempt, completeSsoCallback, failSso, isExpectedState, isPending } from './ssoAttempt';
import { readCallback, type SsoCallback } from './ssoLoopback';

/**
 * The window has its own storage, so the user stays signed in with the identity provider until they sign out of the
 * app.
 */
const PARTITION = 'persist:sso';

/** Returns the result of the sign-in from a callback address. Null for the provider's other pages. */
function callbackFromAddress(address: string): SsoCallback | null {
  const url = URL.parse(address);
  if (!url) return null;
  const callback = readCallback(url.searchParams);
  if (url.pathname.endsWith('/mobile/sso-callback') || url.host === 'sso-callback') return callback;
  const { code, state, error } = callback;
  // During a sign-in, providers also redirect to each other with a code and a state. Only a state that the app itself
  // has sent shows that this is the result for the app.
  return state && (code || error) && isExpectedState(state) ? callback : null;
}

/** Opens the sign-in page in a window of the app. */
export function openSsoWindow(address: string, state: string): void {
  const attempt = beginSsoAttempt(address, state);
  if (!attempt) return;
  hostLog.info('[sso] opening authorization URL in embedded window');
  handlePermissionRequests(session.fromPartition(PARTITION));
  const win = createSignInWindow(PARTITION);
  attempt.window = win;
  watchForCallback(win);
  // `keepToWeb` must come after `watchForCallback`, whose listeners have to see the callback address first.
  keepToWeb(win.webContents);
  win.once('closed', () => {
    if (!isPending(attempt)) return;
    hostLog.info('[sso] embedded window closed by user before completion');
    failSso('cancelled');
  });
  win.loadURL(address).catch((error) => {
    // If the page redirects before it has loaded, the load fails with this error, but the sign-in continues.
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

/**
 * Signs the user out of the identity provider in the app's own sign-in window. In their browser, they stay signed in.
 */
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

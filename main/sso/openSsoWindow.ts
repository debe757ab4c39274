import { type BrowserWindow, session } from 'electron';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { keepToWeb } from '../links/keepToWeb';
import { answerPermissionRequests } from '../permissions/answerPermissionRequests';
import { createSignInWindow } from './createSignInWindow';
import { beginSsoAttempt, completeSsoCallback, failSso, isExpectedState, isPending } from './ssoAttempt';
import { readCallback, type SsoCallback } from './ssoLoopback';

/** Apart from the main window's storage: the provider's sign-in lasts until the person signs out here. */
const PARTITION = 'persist:sso';

/** What the provider sends back in this address; null when it is one of the provider's own pages. */
function callbackFromAddress(address: string): SsoCallback | null {
  const url = URL.parse(address);
  if (!url) return null;
  const callback = readCallback(url.searchParams);
  if (url.pathname.endsWith('/mobile/sso-callback') || url.host === 'sso-callback') return callback;
  const { code, state, error } = callback;
  // Providers that hand over to each other redirect with a code and a state too; only the state tells them apart.
  return state && (code || error) && isExpectedState(state) ? callback : null;
}

/** Lets the person sign in in a window of the application. */
export function openSsoWindow(address: string, state: string): void {
  const attempt = beginSsoAttempt(address, state);
  if (!attempt) return;
  hostLog.info('[sso] opening authorization URL in embedded window');
  answerPermissionRequests(session.fromPartition(PARTITION));
  const win = createSignInWindow(PARTITION);
  attempt.window = win;
  watchForCallback(win);
  // After the callback's own address has been taken.
  keepToWeb(win.webContents);
  win.once('closed', () => {
    if (!isPending(attempt)) return;
    hostLog.info('[sso] embedded window closed by user before completion');
    failSso('cancelled');
  });
  win.loadURL(address).catch((error) => {
    // A page that moves on before it has loaded gives up its load; the sign-in goes on.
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

/** Signs the person out of the identity provider, as far as the embedded window knows it. */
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

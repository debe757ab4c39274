import { HOUR_MS, MINUTE_MS } from '../../../common/durations';
import { signOutTab } from '../../auth/actions/signOutTab';
import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { isTabOutdated } from '../../foundation/session/tabUserId';
import { store } from '../../foundation/store/store';
import { openRequestedChat, readSiteRequest } from '../../navigation/openRequestedChat';
import { onWindowBlur, onWindowFocus } from '../windowFocus';
import { findOpener } from './opener';
import { reloadTab } from './reloadTab';

const CHECK_MS = 15 * MINUTE_MS;
const LONG_MS = 2 * HOUR_MS;

function leaveIfOutdated(): void {
  if (isTabOutdated()) store.dispatch(signOutTab());
}

/** The company's site controls this tab by writing to the shared local storage. */
function onSiteRequest({ key, newValue }: StorageEvent): void {
  if (key === 'getWebChatRef') {
    const opener = findOpener();
    if (opener) opener.webChatWindowRef = window;
  } else if (key === 'closeWebChat' && newValue === 'true') {
    localStorage.setItem(key, 'false');
    window.close();
  } else if (key === 'webChat') {
    if (readSiteRequest().isFirstTime) window.close();
    else store.dispatch(openRequestedChat());
  }
}

/**
 * Reloads a tab that counts as offline and is more than two hours old. First checks that the website can be reached,
 * because a reload without a connection would leave an empty page.
 */
async function checkLastRefreshWebchat(lastTimeRefresh: number): Promise<void> {
  try {
    if (Date.now() - lastTimeRefresh <= LONG_MS || store.getState().navigation.isOnline) return;
    const { ok } = await fetch(location.pathname, { method: 'HEAD', cache: 'no-store' });
    if (ok) reloadTab();
  } catch (failure) {
    log.error('[App] checkLastRefreshWebchat error->', (failure as Error).stack);
  }
}

function onFocus(): void {
  log.info('[Browser Event] App focus');
  onWindowFocus();
}

function onBlur(): void {
  log.info('[Browser Event] App blur');
  onWindowBlur();
}

/**
 * Listens to browser events and to the company's site, because the browser build has no host that sends messages.
 * Returns a function that stops listening.
 */
export function installSiteListeners(): () => void {
  KV.isOnFocus = document.hasFocus();
  const start = Date.now();
  const timer = setInterval(() => checkLastRefreshWebchat(start), CHECK_MS);
  leaveIfOutdated();
  addEventListener('storage', leaveIfOutdated);
  addEventListener('storage', onSiteRequest);
  addEventListener('focus', onFocus);
  addEventListener('blur', onBlur);
  return () => {
    clearInterval(timer);
    removeEventListener('storage', leaveIfOutdated);
    removeEventListener('storage', onSiteRequest);
    removeEventListener('focus', onFocus);
    removeEventListener('blur', onBlur);
  };
}

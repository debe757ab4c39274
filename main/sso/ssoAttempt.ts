import type { BrowserWindow } from 'electron';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { hostTranslator } from '../hostTranslator';
import { isWebAddress } from '../links/isWebAddress';
import { showMainWindow } from '../mainWindow/showMainWindow';
import { sendToRenderer } from '../startup/hostState';
import { type SsoCallback, stopSsoLoopback } from './ssoLoopback';

const TIME_LIMIT_MS = 180_000;

interface SsoAttempt {
  /** The page's random text for this sign-in. Results with another text are ignored. Null accepts every result. */
  readonly state: string | null;
  readonly timer: NodeJS.Timeout;
  /** The app's own sign-in window. Null when the user signs in in their browser. */
  window: BrowserWindow | null;
}

/** The sign-in attempt that is waiting for its result. While there is none, results are ignored. */
let pending: SsoAttempt | null = null;

export const isPending = (attempt: SsoAttempt): boolean => attempt === pending;

/** True when a sign-in result with this `state` value can belong to the pending attempt. */
export const isExpectedState = (state: string | undefined): boolean =>
  pending !== null && (pending.state === null || pending.state === state);

function endPending(): boolean {
  if (!pending) return false;
  const { timer, window } = pending;
  // `pending` must be cleared before the window closes. Otherwise, it would look as if the user had cancelled the
  // sign-in.
  pending = null;
  clearTimeout(timer);
  try {
    window?.destroy();
  } catch (error) {
    hostLog.error(`[sso] closeSsoWindow failed: ${stackOf(error)}`);
  }
  return true;
}

/**
 * Starts a sign-in attempt. Cancels an earlier one, but keeps the local server running, because the new attempt needs
 * it. Returns null when the address is invalid.
 */
export function beginSsoAttempt(address: string, state: string): SsoAttempt | null {
  endPending();
  const attempt = { state: state || null, timer: setTimeout(onTimeOut, TIME_LIMIT_MS), window: null };
  pending = attempt;
  if (isWebAddress(address)) return attempt;
  hostLog.error(
    `[sso] ${address ? 'refusing authorization URL that is not http(s)' : 'no authorization URL provided'}`,
  );
  failSso();
  return null;
}

function onTimeOut(): void {
  hostLog.error('[sso] timed out waiting for the callback');
  sendToRenderer('mainProcessError', hostTranslator.__('error_word'), hostTranslator.__('sso_sign_in_failed'));
  failSso('timeout');
}

export function failSso(reason: 'error' | 'timeout' | 'cancelled' = 'error', description?: string): void {
  if (!endPending()) return;
  stopSsoLoopback();
  sendToRenderer('ssoFailed', description ? { reason, description } : { reason });
}

/** Called when the page cancels the sign-in attempt. The page gets no message about this, because it already knows. */
export function cancelSso(): void {
  if (!endPending()) return;
  stopSsoLoopback();
  hostLog.info('[sso] attempt cancelled by the renderer');
}

/** Ends the attempt with the result from the identity provider. Returns false when the result doesn't belong to it. */
export function completeSsoCallback({ code, state, error, errorDescription, via }: SsoCallback): boolean {
  if (!pending) return false;
  if (!isExpectedState(state)) {
    hostLog.error('[sso] callback state does not match the pending attempt; ignoring');
    return false;
  }
  if (error || !code || !state) {
    hostLog.error('[sso] callback reported failure or missing code/state');
    failSso('error', errorDescription);
    return true;
  }
  endPending();
  stopSsoLoopback();
  hostLog.info('[sso] callback received; forwarding code to renderer');
  // If the result came through the local server, the browser shows a page that asks the user to return to the app. The
  // main window must not cover this page.
  if (via !== 'loopback') showMainWindow('sso:callback');
  sendToRenderer('ssoSuccess', { code, state });
  return true;
}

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
  /** What the callback's state must equal; null when the page gave none. */
  readonly state: string | null;
  readonly timer: NodeJS.Timeout;
  /** The embedded window, where the sign-in runs in one. */
  window: BrowserWindow | null;
}

/** The attempt that waits for its callback, at most one. What arrives after its end finds it gone and does nothing. */
let pending: SsoAttempt | null = null;

export const isPending = (attempt: SsoAttempt): boolean => attempt === pending;

/** Whether a callback with this state could belong to the attempt that waits. */
export const isExpectedState = (state: string | undefined): boolean =>
  pending !== null && (pending.state === null || pending.state === state);

function endPending(): boolean {
  if (!pending) return false;
  const { timer, window } = pending;
  // Cleared first, so that the closing of the attempt's window is not taken for the person's.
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
 * Begins an attempt in place of any other; null when it failed at once for its address. The loopback listener goes on: the
 * page has started it for this attempt.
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

/** The page gave up the attempt, so it is told nothing. */
export function cancelSso(): void {
  if (!endPending()) return;
  stopSsoLoopback();
  hostLog.info('[sso] attempt cancelled by the renderer');
}

/** Ends the attempt with what the identity provider sent back; false when that was not meant for it. */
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
  // In the browser the result page tells the person to come back; to be pulled away from it would startle them.
  if (via !== 'loopback') showMainWindow('sso:callback');
  sendToRenderer('ssoSuccess', { code, state });
  return true;
}

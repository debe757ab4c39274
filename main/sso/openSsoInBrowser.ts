import { shell } from 'electron';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { beginSsoAttempt, failSso, isPending } from './ssoAttempt';

/**
 * Opens the sign-in page in the user's browser. The result comes back through the local server (`ssoLoopback.ts`) or a
 * link that opens the app.
 */
export async function openSsoInBrowser(address: string, state: string): Promise<void> {
  const attempt = beginSsoAttempt(address, state);
  if (!attempt) return;
  hostLog.info('[sso] opening authorization URL in external browser');
  try {
    await shell.openExternal(address);
  } catch (error) {
    hostLog.error(`[sso] shell.openExternal failed: ${stackOf(error)}`);
    if (isPending(attempt)) failSso();
  }
}

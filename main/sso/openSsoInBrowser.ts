import { shell } from 'electron';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { beginSsoAttempt, failSso, isPending } from './ssoAttempt';

/** Lets the person sign in in their own browser. The callback comes to the loopback listener or as a link. */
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

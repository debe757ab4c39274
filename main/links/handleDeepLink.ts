import { guarded } from '../guarded';
import { hostLog } from '../hostLog';
import { showMainWindow } from '../mainWindow/showMainWindow';
import { completeSsoCallback } from '../sso/ssoAttempt';
import { parseNoteDeepLink } from '../startup/hostFeatures';
import { hostState, sendToRenderer } from '../startup/hostState';

const schemes = ['zazizivirudivova:', 'zerazavedidovizoroderuri:'];

/**
 * Handles the app's own link among the arguments. Such a link opens a note, completes a single sign-on or signs the
 * user in.
 */
export const handleDeepLink: (args: readonly string[]) => void = guarded('[handleDeepLink]', (args) => {
  hostLog.info('[handleDeepLink] processing');
  const link = args.find((argument) => schemes.some((scheme) => argument.includes(`${scheme}//`)));
  if (!link) return;
  const noteId = parseNoteDeepLink(link.trim());
  if (noteId) {
    hostState.noteLinks?.deliver(noteId);
    return;
  }
  hostLog.info('[handleDeepLink] deep-link received');
  const { protocol, host, searchParams } = new URL(link.replace(/\/\/$/, ''));
  if (!schemes.includes(protocol)) throw new Error('one of our links stands inside another address');
  const { code, state, error, error_description, ...handOver } = Object.fromEntries(searchParams);
  if (host === 'sso-callback' || (state && (code || error))) {
    hostLog.info('[handleDeepLink] SSO callback received');
    completeSsoCallback({ code, state, error, errorDescription: error_description });
    return;
  }
  passOnSignIn(handOver);
});

/**
 * Sends the account from a sign-in link to the page. A stranger may have created the link, so the page asks the user
 * before it signs in with that account.
 */
function passOnSignIn({ action, t, u, i, sh }: Record<string, string | undefined>): void {
  hostLog.info(`[handleDeepLink] Action: ${action}, Email: ${u}, User ID: ${i}`);
  showMainWindow('deep-link:sign-in');
  sendToRenderer('trySSOLogin', { sessionID: t, userName: u, userID: i, session_hash: sh });
}

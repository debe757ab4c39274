import { forgetUnsavedOpenChats } from '../../chats/store/storedChatChoices';
import { Conf } from '../../foundation/config/Conf';
import { hasOwnSignIn, isDesktopBuild } from '../../foundation/identity/appIdentity';
import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { AppNav } from '../../foundation/session/AppNav';
import { endedSessions, recordEndedSession, storeEndedSessions } from '../../foundation/session/endedSessions';
import { isOwnRefreshToken } from '../../foundation/session/tabUserId';
import { openRoute } from '../../navigation/openRoute';
import { getLocalPref } from '../../preferences/localPref';
import { deleteUserData } from './deleteUserData';
import { endSessionsOnServers } from './endSessionsOnServers';
import { goToSite } from './goToSite';

interface EndSessionOptions {
  clearCache?: boolean;
  clearDownloadFolder?: boolean;
}

/** Clears the storage, except for the sessions that still have to be ended on their servers. */
async function clearStorage(downloadFolder: string): Promise<void> {
  const ended = endedSessions();
  forgetUnsavedOpenChats();
  localStorage.clear();
  KV.AppConf = new AppNav();
  Conf.DeleteAll();
  storeEndedSessions(ended);
  if (!isDesktopBuild) return;
  await platform.ipc.invoke('clearCache', downloadFolder);
  storeEndedSessions(ended);
}

/**
 * Ends the session on this computer and on the server, deletes the user's data and shows the sign-in page. A browser
 * tab without a sign-in page of its own opens the company's website instead.
 */
export function logout(
  sessionToken: string | null,
  { clearCache = false, clearDownloadFolder = true }: EndSessionOptions = {},
): void {
  const { Domain, RefreshToken } = new AppNav();
  const { downloadFolder } = getLocalPref();
  void platform.noteWindows.closeAll();
  for (const key of ['SessionId', 'UserID']) AppNav.Set(key, '');
  const refreshToken = isOwnRefreshToken(RefreshToken) ? RefreshToken : null;
  if (refreshToken) AppNav.Set('RefreshToken', '');
  deleteUserData();
  recordEndedSession({ domain: Domain, token: sessionToken, refreshToken });
  if (clearCache) {
    clearStorage(clearDownloadFolder ? downloadFolder : '')
      .catch((failure) => log.error(`[AuthService] storage not cleared: ${failure?.message}`))
      .finally(endSessionsOnServers);
  } else void endSessionsOnServers();
  if (isDesktopBuild) {
    platform.ipc.send('ssoClearSession');
    openRoute('/login');
  } else if (!hasOwnSignIn) goToSite();
  KV.chatHistoryWorker?.postMessage({ type: 'HISTORY_DELETE_DB', payload: '' });
}

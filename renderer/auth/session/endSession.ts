import { forgetRememberedBootstrap } from '../../bootstrap/rememberedBootstrap';
import { forgetUnsavedOpenChats } from '../../chats/store/storedChatChoices';
import { Conf } from '../../foundation/config/Conf';
import { isDesktopBuild, isLocalhost } from '../../foundation/identity/appIdentity';
import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { AppNav } from '../../foundation/session/AppNav';
import { getLocalPref } from '../../preferences/localPref';
import { apiEndpoints } from '../../server/apiEndpoints';
import { forgetPerson } from './forgetPerson';
import { tenantRequest } from './tenantRequest';

export interface EndSessionOptions {
  clearCache?: boolean;
  clearDownloadFolder?: boolean;
}

/** The tenant may be unreachable; the person is signed out here all the same. */
function tellServer(domain: string, token: string | null, refresh_token: string | null): void {
  tenantRequest(domain, apiEndpoints.logout, { token, body: refresh_token ? { refresh_token } : {} }).catch((failure) =>
    log.error(`[AuthService] logout: ${failure?.message}`),
  );
}

/** Takes everything of the person off this machine that the next one must not see, and shows the sign-in page. */
export function logout(
  sessionToken: string | null,
  { clearCache = false, clearDownloadFolder = true }: EndSessionOptions = {},
): void {
  const { Domain, RefreshToken } = AppNav.Get();
  const { downloadFolder } = getLocalPref();
  void platform.noteWindows.closeAll();
  if (Domain) tellServer(Domain, sessionToken, RefreshToken);
  for (const key of ['SessionId', 'RefreshToken', 'UserID']) AppNav.Set(key, '');
  forgetPerson();
  forgetRememberedBootstrap();
  if (clearCache) {
    forgetUnsavedOpenChats();
    localStorage.clear();
    KV.AppConf = new AppNav();
    Conf.DeleteAll();
    if (isDesktopBuild) platform.ipc.send('clearCache', clearDownloadFolder ? downloadFolder : '');
  }
  if (isDesktopBuild) {
    platform.ipc.send('ssoClearSession');
    location.hash = '#/login';
  } else if (!isLocalhost) location.assign(location.origin);
  KV.chatHistoryWorker?.postMessage({ type: 'HISTORY_DELETE_DB', payload: '' });
}

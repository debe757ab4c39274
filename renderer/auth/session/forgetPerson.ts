import { forgetRememberedBootstrap } from '../../bootstrap/rememberedBootstrap';
import { clearDriveMetadataCache } from '../../drive/config/driveMetadataCache';
import { driveNative } from '../../drive/native/driveNative';
import { clearChatCaches } from '../../foundation/database/clearChatCaches';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { log } from '../../foundation/log/log';
import { AppNav } from '../../foundation/session/AppNav';

const personalKeys = [
  'apicache',
  'chatsById',
  'pinnedChatIds',
  'peopleById',
  'peopleIds',
  'teamById',
  'teamIds',
  'currentUserId',
  'currentUserName',
  'currentUserImage',
  'lastDomainConfigTime',
  'today.hiddenReminders',
  'today.weekClosed',
  'today.weekFirstShown',
];

/** Takes off this machine what was kept of the last person, so that the next one never sees it. */
export function forgetPerson(): void {
  for (const key of personalKeys) localStorage.removeItem(key);
  forgetRememberedBootstrap();
  // Features clear what they keep when the realtime layer tells them of the sign-out.
  clearChatCaches().catch((failure) => log.error(`[AuthService] chats not cleared: ${failure?.message}`));
  if (!AppNav.Get().useDrive) return;
  if (isDesktopBuild) {
    driveNative.signout(false).catch((failure) => log.error(`[AuthService] drive not closed: ${failure?.message}`));
  }
  clearDriveMetadataCache().catch((failure) => log.error(`[AuthService] drive not cleared: ${failure?.message}`));
}

import { notesCache } from '../../aiNotepad/notesCache/notesCache';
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

/** Deletes the last user's data from this computer, so that the next user can't see it. */
export function deleteUserData(): void {
  for (const key of personalKeys) localStorage.removeItem(key);
  forgetRememberedBootstrap();
  // Deletes only the data of the chats, the notepad and Drive. Other features clear their own variables with
  // `atSessionEnd`.
  clearChatCaches().catch((failure) => log.error(`[AuthService] chats not cleared: ${failure?.message}`));
  void notesCache.clearAll();
  if (!AppNav.Get().useDrive) return;
  if (isDesktopBuild) {
    driveNative.signout(false).catch((failure) => log.error(`[AuthService] drive not closed: ${failure?.message}`));
  }
  clearDriveMetadataCache().catch((failure) => log.error(`[AuthService] drive not cleared: ${failure?.message}`));
}

import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { KV } from '../foundation/KV';
import { log } from '../foundation/log/log';
import { platform } from '../foundation/platform/platform';

/** In Do Not Disturb the icon has no number, unless something important waits. */
export const isBadgeHidden = (hasImportant: boolean): boolean => KV.isCurrentUserDnd && !hasImportant;

/**
 * Shows the number of unread chats on the application's icon; the browser build has a tab's title instead.
 * @param stop ends an earlier flash
 * @param hasImportant an unread important message shows the number in Do Not Disturb
 */
export function updateBadge(count: number, stop = false, hasImportant = false): void {
  if (!isDesktopBuild) {
    document.title = `WebChat ${count > 0 ? `(${count})` : ''}`;
    return;
  }
  const isHidden = isBadgeHidden(hasImportant);
  if (isHidden && count > 0) log.info('[badge] hidden by Do Not Disturb', { unreadChats: count });
  platform.ipc.send('updateBadge', isHidden ? 0 : count, stop);
}

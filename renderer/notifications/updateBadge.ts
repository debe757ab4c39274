import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { KV } from '../foundation/KV';
import { log } from '../foundation/log/log';
import { platform } from '../foundation/platform/platform';
import { blinkTitle } from './titleBlink';

/** In Do Not Disturb the icon has no number, unless something important waits. */
export const isBadgeHidden = (hasImportant: boolean): boolean => KV.isCurrentUserDnd && !hasImportant;

/**
 * Shows the number of unread chats on the application's icon.
 * @param flash draws attention while the window lacks the focus
 * @param stop ends an earlier flash
 * @param quiet no bounce of the icon
 * @param important bounces longer, and shows in Do Not Disturb too
 * @param hasImportant an unread important message shows the number in Do Not Disturb
 */
export function updateBadge(
  count = 0,
  flash = false,
  stop = false,
  quiet = false,
  important = false,
  hasImportant = false,
): void {
  if (!isDesktopBuild) {
    blinkTitle(count, flash);
    return;
  }
  const isHidden = isBadgeHidden(important || hasImportant);
  if (isHidden && count > 0) log.info('[badge] hidden by Do Not Disturb', { unreadChats: count });
  const bounces = important ? 3 : Number(!quiet);
  const flashNow = !KV.isOnFocus && flash && bounces > 0;
  platform.ipc.send('updateBadge', isHidden ? 0 : count, flashNow, stop, bounces);
}

import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { KV } from '../foundation/KV';
import { log } from '../foundation/log/log';
import { platform } from '../foundation/platform/platform';
import { blinkTitle } from './titleBlink';

/** In Do Not Disturb, the number is hidden unless there is an important message. */
export const isBadgeHidden = (hasImportant: boolean): boolean => KV.isCurrentUserDnd && !hasImportant;

/**
 * Shows the number of unread chats on the app's icon.
 * @param flash true to flash the icon while the window does not have the focus
 * @param stop true to stop an earlier flashing
 * @param quiet true to prevent the icon from bouncing
 * @param important true to let the icon bounce longer, and to show the number even in Do Not Disturb
 * @param hasImportant true when there is an unread important message, which shows the number even in Do Not Disturb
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

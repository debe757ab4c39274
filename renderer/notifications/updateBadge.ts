import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { KV } from '../foundation/KV';
import { log } from '../foundation/log/log';
import { platform } from '../foundation/platform/platform';
import { blinkTitle } from './titleBlink';

/** True when the number on the icon must be hidden: in Do Not Disturb, unless there is an important message. */
export const isBadgeHidden = (hasImportant: boolean): boolean => KV.isCurrentUserDnd && !hasImportant;

/**
 * Shows the number of unread chats on the app's icon. In Do Not Disturb, shows it only if there is an important message.
 * @param flash true to make the icon flash until the user returns to the window. On macOS, the icon bounces instead.
 * @param stop true to end an earlier flashing
 * @param quiet true to ignore `flash`, unless the new message is important
 * @param important true for a new important message. The icon then bounces longer.
 * @param hasImportant true when an earlier important message is unread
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

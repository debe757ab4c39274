import { DAY_MS } from '../../../common/durations';
import { getAppName, isDesktopBuild } from '../../foundation/identity/appIdentity';
import { isWindowFocused } from '../../foundation/isWindowFocused';
import { log } from '../../foundation/log/log';
import { translator } from '../../foundation/text/translator';
import { focusMainWindow } from '../../notifications/focusRoomFromIpc';
import { showWebNotification } from '../../notifications/showWebNotification';

/**
 * Shows a system notification that the session has expired. Without it, a user in another app would not notice that no
 * more messages arrive.
 */
export function showExpiryNotification(playSound: boolean): void {
  if (!isDesktopBuild || isWindowFocused()) return;
  const words = translator.__('session_expired_notice');
  const open = () => focusMainWindow('notify:session-expired');
  showWebNotification(getAppName(), words, '', open, DAY_MS, !playSound).catch((failure) =>
    log.error('[auth] notification of the expired session', failure),
  );
}

import { DAY_MS } from '../../../common/durations';
import { getAppName, isDesktopBuild } from '../../foundation/identity/appIdentity';
import { isWindowFocused } from '../../foundation/isWindowFocused';
import { log } from '../../foundation/log/log';
import { translator } from '../../foundation/text/translator';
import { focusMainWindow } from '../../notifications/focusRoomFromIpc';
import { showWebNotification } from '../../notifications/showWebNotification';

/** Nothing more comes in before the person has signed in again, and the sign-in page says so to an open window alone. */
export function tellOfExpiry(playSound: boolean): void {
  if (!isDesktopBuild || isWindowFocused()) return;
  const words = translator.__('session_expired_notice');
  const open = () => focusMainWindow('notify:session-expired');
  showWebNotification(getAppName(), words, '', open, DAY_MS, !playSound).catch((failure) =>
    log.error('[auth] notification of the expired session', failure),
  );
}

import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { openTenantWebPage } from '../../links/openLink';
import { decideSystemNotification } from '../../notifications/decideChatNotification';
import { focusMainWindow } from '../../notifications/focusRoomFromIpc';
import { showWebNotification } from '../../notifications/showWebNotification';
import { safeRelativePath } from '../../server/chatAdapters/safeAddresses';
import { type Payload, trimmedText } from '../../server/chatAdapters/valueRules';

const SHOWN_FOR_MS = 600_000;

const isId = (value: unknown): value is number => typeof value === 'number' && value > 0;

/** Shows an urgent notice of the tenant as a notification, so that the user sees it without opening their inbox. */
export const noticeInterrupt =
  (payload: Payload): AppThunk =>
  (_dispatch, getState) => {
    const title = trimmedText(payload.title);
    const body = trimmedText(payload.body);
    if (!title && !body) return;
    const { reason, showToaster, playSound } = decideSystemNotification(getState());
    log.info('[tarnisRealtime/notify] interrupt', {
      type: trimmedText(payload.notification_type) || null,
      inboxId: isId(payload.inbox_id) ? payload.inbox_id : null,
      reason,
      showToaster,
    });
    if (!showToaster) return;

    const target = safeRelativePath(payload.action_url) ?? '/inbox';
    const stillSignedIn = whileSignedIn(getState);
    const open = () => {
      // Reads the session token only at the click, because it may have been refreshed since the notice arrived. After a
      // sign-out, a click only shows the app's window.
      const { domain, sessionId } = getState().auth;
      if (!stillSignedIn() || !openTenantWebPage(target, domain, sessionId)) focusMainWindow('notify:interrupt');
    };
    showWebNotification(title || body, title ? body : '', '', open, SHOWN_FOR_MS, !playSound).catch((failure) =>
      log.error('[tarnisRealtime noticeInterrupt]', failure),
    );
  };

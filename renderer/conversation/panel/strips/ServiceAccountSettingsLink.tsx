/*
 * Offers a small link-like button that opens the web page with the notification settings, using
 * the domain and session of the signed-in user. The kind of chat is worked out from the chat and
 * the loaded messages.
 */
import { Button } from '@mantine/core';
import { useSelector } from 'react-redux';
import { selectDomain, selectSessionId } from '../../../auth/authSelectors';
import { serviceAccountKindOf } from '../../../chats/store/serviceAccountKindOf';
import type { RootState } from '../../../foundation/store/store';
import { translator } from '../../../foundation/text/translator';
import { CHAT_NOTIFICATION_SETTINGS_PATH, openTenantWebPage } from '../../../links/openLink';

/** Opens the notification settings. Shown only in chats where the company's services send notifications. */
export function ServiceAccountSettingsLink({ chatId }: { chatId: string }) {
  // Reduced to a boolean inside the selector, so that a new message re-renders the button only
  // when the answer itself changes.
  const isServiceAccount = useSelector(({ chats, messages }: RootState) =>
    Boolean(serviceAccountKindOf(chats.byId.get(chatId), messages.byId)),
  );
  const domain = useSelector(selectDomain);
  const sessionId = useSelector(selectSessionId);
  // Comes after the selectors, since hooks mustn't be skipped.
  if (!isServiceAccount) return null;
  return (
    <Button
      size="compact-sm"
      variant="subtle"
      className="chat-sends-you-link"
      data-testid="chat-sends-you-link"
      onClick={() => openTenantWebPage(CHAT_NOTIFICATION_SETTINGS_PATH, domain, sessionId)}
    >
      {translator.__('chat_change_what_chat_sends_you')}
    </Button>
  );
}

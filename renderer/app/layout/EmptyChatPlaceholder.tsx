/*
 * Fills the conversation area with a hint and up to two shortcuts: one opens the dialog for a new
 * chat, the other starts the creation of a channel. The user's chat rights from the store decide
 * separately about each button, and a click only dispatches an action. Without both rights, the
 * hint stands alone above an empty row.
 */
import { Button } from '@mantine/core';
import { MessageCircle } from 'lucide-react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { openCreateChannel } from '../../channels/createChannel';
import { selectChatRights } from '../../chats/panel/chatRights';
import { Icon } from '../../foundation/controls/Icon';
import type { AppDispatch } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { toggleStartChatModal } from '../../people/startChat/startChatDialogs';
import styles from './EmptyPlaceholder.module.css';

/** Shown while no conversation is open. */
export function EmptyChatPlaceholder() {
  const dispatch = useDispatch<AppDispatch>();
  // `shallowEqual` compares the selected fields one by one. A new object with the same rights
  // therefore doesn't render the component again.
  const { canStartChats, canCreateChannels } = useSelector(selectChatRights, shallowEqual);
  return (
    <div className={styles.placeholder}>
      <Icon icon={MessageCircle} size={56} strokeWidth={1.25} className={styles.glyph} />
      <h2>{translator.__('open_chat')}</h2>
      <p>{translator.__('messages_opened_chat_shown_here')}</p>
      <div className={styles.ways}>
        {canStartChats && (
          <Button variant="subtle" size="sm" onClick={() => dispatch(toggleStartChatModal())}>
            {translator.__('chat_new_message')}
          </Button>
        )}
        {canCreateChannels && (
          <Button
            variant="subtle"
            size="sm"
            data-testid="empty-create-channel"
            onClick={() => dispatch(openCreateChannel())}
          >
            {translator.__('chat_create_a_channel')}
          </Button>
        )}
      </div>
    </div>
  );
}

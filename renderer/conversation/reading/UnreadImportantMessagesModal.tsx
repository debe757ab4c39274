/*
 * Lists important messages with a button to confirm each one, and another to confirm them all.
 * Opening the dialog dispatches a fetch, and the list, its loading and error flags and the flag
 * for confirming everything come from the store. Each row keeps its own busy flag, so confirming
 * one message doesn't block the buttons of the others.
 */
import { Button } from '@mantine/core';
import { CircleCheckBig } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { formatWhen } from '../../foundation/dates/formatWhen';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { UnreadImportantMessage } from '../../modals/unreadImportantMessagesModal';
import { bodyPlainText } from '../text/messageText';
import styles from './receipts.module.css';
import { unreadImportantMessagesActions as actions } from './unreadImportantMessagesActions';

function ImportantMessage({ message }: { message: UnreadImportantMessage }) {
  const dispatch = useDispatch<AppDispatch>();
  // Undefined if the sender isn't among the loaded people. The row then shows "?" for the picture
  // and leaves the name blank, but the message can still be read and confirmed.
  const sender = useSelector(({ peopleData }: RootState) => peopleData.peopleById.get(message.userId));
  // The body is reduced to plain text because it is rendered as a simple string, where Markdown
  // signs would otherwise show up literally.
  const body = markdownToPlainText(bodyPlainText(message.body, {}));
  // Belongs to the message and not to its position, because the list uses the message ID as key.
  // When a row above disappears, the busy state doesn't pass to its neighbour.
  const [isBusy, setBusy] = useState(false);
  const confirm = async () => {
    setBusy(true);
    await dispatch(actions.acknowledgeOneAsync(message.id));
    // Matters when the message is still listed after the request, for example because confirming
    // it failed: the button can then be used again.
    setBusy(false);
  };
  return (
    <li className={styles.row}>
      <ProfileImageContainer
        name={sender?.name || '?'}
        photo={sender?.photo}
        defaultImage={sender?.hasDefaultImage}
        svgSize={40}
      />
      <span className={styles.name}>
        <b title={sender?.name}>{sender?.name}</b> <time className={styles.muted}>{formatWhen(message.createdAt)}</time>
        <span className={styles.body} dir="auto">
          {body}
        </span>
      </span>
      <Button
        size="compact-sm"
        variant="default"
        // Without this, users would click again on a slow network, and confirm the next message, which has moved up.
        loading={isBusy}
        onClick={() => void confirm()}
      >
        {translator.__('mark_as_read')}
      </Button>
    </li>
  );
}

/** Lists a room's important messages that the user hasn't confirmed yet. */
export function UnreadImportantMessagesModal() {
  useReturnFocus();
  const dispatch = useDispatch<AppDispatch>();
  const dialog = useSelector(({ modals }: RootState) => modals.unreadImportantMessagesModal);
  const { isOpenUnreadImportantMessagesModal: isOpen, loading, error, acking, messages } = dialog;
  // Depends on the open flag, so each opening asks for the messages again, and a closed dialog
  // asks for nothing.
  useEffect(() => {
    if (isOpen) void dispatch(actions.fetchAsync());
  }, [dispatch, isOpen]);
  const close = () => dispatch(actions.toggle(false));
  // Governs the empty text, the list and the button for all messages, so messages from an earlier
  // opening stay hidden during loading and after an error. The close button doesn't depend on it.
  // The button for all appears from two messages on, since with one message the row's own button
  // is enough.
  const isListed = !loading && !error;
  return (
    <Dialog opened={isOpen} isPassing onClose={close} size="lg" title={translator.__('unread_important_message')}>
      {loading && <ListPlaceholder state="loading" />}
      {error && <ListPlaceholder state="failed" />}
      {isListed && messages.length === 0 && (
        <ListPlaceholder state="empty" icon={CircleCheckBig} text={translator.__('unread_blank_text')} />
      )}
      {isListed && (
        <ul className={styles.list}>
          {messages.map((message) => (
            <ImportantMessage key={message.id} message={message} />
          ))}
        </ul>
      )}
      <div className={dialogStyles.buttons}>
        <Button variant="default" onClick={close}>
          {translator.__('close_word')}
        </Button>
        {isListed && messages.length > 1 && (
          <Button loading={acking} onClick={() => void dispatch(actions.acknowledgeAllAsync())}>
            {translator.__('mark_all_as_read')}
          </Button>
        )}
      </div>
    </Dialog>
  );
}

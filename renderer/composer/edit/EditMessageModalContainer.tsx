/*
 * Shows the editor for the message held in the modal state and connects it to the stored
 * unfinished edit and to saving. Each change in the editor is stored. Confirming starts the save
 * and closes the dialog without waiting for the server, so the stored copy is what remains if the
 * save fails. Cancelling discards it.
 */
import { useMemo, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { lateBound } from '../../foundation/lateBound';
import { messageToEditorHtml } from '../../foundation/messageText/editorHtml';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { closeEditMessageModal, type EditedMessage } from '../../modals/editMessageModal';
import { editThreadMessageAsync } from '../../threads/threadMessageThunks';
import { showMentionsSuggestions } from '../mentions/mentionsSuggestionsActions';
import { useMentionWiring } from '../mentions/useMentionWiring';
import { checkEditingAllowed } from './checkEditingAllowed';
import { EditMessageModal } from './EditMessageModal';
import { useUnfinishedEdit } from './useUnfinishedEdit';

/**
 * Saves an edited message. Resolves to false if this fails. A reply that the chat hasn't loaded needs
 * `editThreadMessageAsync`.
 */
const saveEdit =
  ({ id, serverId, teamId }: EditedMessage, newMessage: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (!teamId) return false;
    // A reply without a server ID can't be addressed in its thread, so it takes the other branch
    // even if the chat doesn't contain it.
    const isInThread = !getState().messages.byId.has(id) && serverId;
    return dispatch(
      isInThread
        ? editThreadMessageAsync({ roomId: teamId, serverId, body: newMessage })
        : lateBound.getChatsActions().updateMessageAsync({ messageId: id, teamId, newMessage }),
    );
  };

function Dialog({ message }: { message: EditedMessage }) {
  const dispatch = useDispatch<AppDispatch>();
  const mentions = useMentionWiring(message.teamId);
  const { selfMentionKey } = mentions;
  const { readHtml, keepHtml, keepUntilSaved } = useUnfinishedEdit(message);
  // Read once, when the dialog is mounted. The edits stored while the user types don't change this
  // value.
  const [unsavedHtml] = useState(readHtml);
  const initialHtml = useMemo(() => messageToEditorHtml(message, selfMentionKey), [message, selfMentionKey]);
  const close = () => {
    dispatch(showMentionsSuggestions(false));
    dispatch(closeEditMessageModal());
  };
  const update = (text: string) => {
    if (!dispatch(checkEditingAllowed())) return;
    // Must run before the dialog closes: it notes the stored text first, and deletes it after the
    // save only if it is still the same.
    void keepUntilSaved(() => dispatch(saveEdit(message, text)));
    close();
  };
  // Calling `keepHtml` without text deletes the stored edit.
  const cancel = () => {
    keepHtml();
    close();
  };
  return (
    <EditMessageModal
      initialHtml={initialHtml}
      unsavedHtml={unsavedHtml}
      onChange={keepHtml}
      mentions={mentions}
      onUpdate={update}
      onClose={cancel}
    />
  );
}

export function EditMessageModalContainer() {
  const message = useSelector((state: RootState) => state.modals.editMessageModal.editMessageData);
  // The key gives each message its own dialog, because the restored text and the account are read
  // only on mounting.
  return message && <Dialog key={message.id} message={message} />;
}

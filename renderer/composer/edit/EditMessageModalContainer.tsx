import { useMemo } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import { lateBound } from '../../foundation/lateBound';
import { mentionMarkupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { desanitize } from '../../foundation/messageText/htmlEntities';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { closeEditMessageModal, type EditedMessage } from '../../modals/editMessageModal';
import { editThreadMessageAsync } from '../../threads/threadMessageThunks';
import { showMentionsSuggestions } from '../mentions/mentionsSuggestionsActions';
import { useMentionWiring } from '../mentions/useMentionWiring';
import { EditMessageModal } from './EditMessageModal';

/** A reply that stands in its thread alone is edited there. */
const saveEdit =
  ({ id, serverId, teamId }: EditedMessage, newMessage: string): AppThunk =>
  (dispatch, getState) => {
    const { auth, messages } = getState();
    if (!teamId) return;
    if (messages.byId.has(id) || !serverId) {
      void dispatch(lateBound.getChatsActions().updateMessageAsync({ messageId: id, teamId, newMessage }));
    } else if (auth.conf.AllowEditChatMessages !== false) {
      void dispatch(editThreadMessageAsync({ roomId: teamId, serverId, body: newMessage }));
    }
  };

function Dialog({ message }: { message: EditedMessage }) {
  const dispatch = useDispatch<AppDispatch>();
  const mentions = useMentionWiring(message.teamId);
  const { selfMentionKey } = mentions;
  const initialHtml = useMemo(
    () => mentionMarkupToEditorHtml(desanitize(message.message), message.mentionTags, selfMentionKey),
    [message, selfMentionKey],
  );
  const close = () => {
    dispatch(showMentionsSuggestions(false));
    dispatch(closeEditMessageModal());
  };
  const update = (text: string) => {
    dispatch(saveEdit(message, text));
    close();
  };
  return <EditMessageModal initialHtml={initialHtml} mentions={mentions} onUpdate={update} onClose={close} />;
}

export const EditMessageModalContainer = withErrorHandler(function EditMessageModalContainer() {
  const message = useSelector((state: RootState) => state.modals.editMessageModal.editMessageData);
  return message && <Dialog key={message.id} message={message} />;
});

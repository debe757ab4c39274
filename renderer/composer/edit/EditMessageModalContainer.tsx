import { useMemo } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import { lateBound } from '../../foundation/lateBound';
import { mentionMarkupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { desanitize } from '../../foundation/messageText/htmlEntities';
import { splitMentionTags } from '../../foundation/messageText/mentionMarkup';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { closeEditMessageModal, type EditedMessage } from '../../modals/editMessageModal';
import { editThreadMessageAsync } from '../../threads/threadMessageThunks';
import { showMentionsSuggestions } from '../mentions/mentionsSuggestionsActions';
import { useMentionWiring } from '../mentions/useMentionWiring';
import { EditMessageModal } from './EditMessageModal';

/** Corrections that the server has refused, in markup: they stand in the dialog when it is opened again. */
const refused = new Map<string, string>();
atSessionEnd(() => refused.clear());

/** A reply that stands in its thread alone is edited there. */
const saveEdit =
  ({ id, serverId, teamId }: EditedMessage, newMessage: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { auth, messages } = getState();
    if (!teamId) return;
    const isInThread = !messages.byId.has(id) && serverId;
    if (isInThread && auth.conf.AllowEditChatMessages === false) return;
    refused.delete(id);
    const isSaved = await dispatch(
      isInThread
        ? editThreadMessageAsync({ roomId: teamId, serverId, body: newMessage })
        : lateBound.getChatsActions().updateMessageAsync({ messageId: id, teamId, newMessage }),
    );
    if (isSaved === false) refused.set(id, newMessage);
  };

function Dialog({ message }: { message: EditedMessage }) {
  const dispatch = useDispatch<AppDispatch>();
  const mentions = useMentionWiring(message.teamId);
  const { selfMentionKey } = mentions;
  const unsaved = refused.get(message.id);
  const initialHtml = useMemo(() => {
    const { body, mentionTags } = unsaved
      ? splitMentionTags(unsaved)
      : { body: desanitize(message.message), mentionTags: message.mentionTags };
    return mentionMarkupToEditorHtml(body, mentionTags, selfMentionKey);
  }, [message, unsaved, selfMentionKey]);
  const close = () => {
    dispatch(showMentionsSuggestions(false));
    dispatch(closeEditMessageModal());
  };
  const update = (text: string) => {
    void dispatch(saveEdit(message, text));
    close();
  };
  const cancel = () => {
    refused.delete(message.id);
    close();
  };
  return (
    <EditMessageModal
      initialHtml={initialHtml}
      isUnsaved={unsaved !== undefined}
      mentions={mentions}
      onUpdate={update}
      onClose={cancel}
    />
  );
}

export const EditMessageModalContainer = withErrorHandler(function EditMessageModalContainer() {
  const message = useSelector((state: RootState) => state.modals.editMessageModal.editMessageData);
  return message && <Dialog key={message.id} message={message} />;
});

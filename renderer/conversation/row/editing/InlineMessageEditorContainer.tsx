import { useEffect, useMemo } from 'react';
import { useDispatch, useSelector, useStore } from 'react-redux';
import { focusComposer } from '../../../composer/focus/focusComposer';
import { showMentionsSuggestions } from '../../../composer/mentions/mentionsSuggestionsActions';
import { useMentionWiring } from '../../../composer/mentions/useMentionWiring';
import { lateBound } from '../../../foundation/lateBound';
import { mentionMarkupToEditorHtml } from '../../../foundation/messageText/editorHtml';
import { desanitize } from '../../../foundation/messageText/htmlEntities';
import { splitMentionTags } from '../../../foundation/messageText/mentionMarkup';
import { atSessionEnd } from '../../../foundation/session/sessionLife';
import type { AppDispatch, AppThunk, RootState } from '../../../foundation/store/store';
import { closeEditMessageModal, type EditedMessage } from '../../../modals/editMessageModal';
import { selectOpenChat } from '../messageScene';
import { InlineMessageEditor } from './InlineMessageEditor';

const selectEdited = (state: RootState) => state.modals.editMessageModal.editMessageData;

/** Texts by their messages, for when the editor goes away without the person's doing, or the server refuses the text. */
const unsaved = new Map<string, string>();
atSessionEnd(() => unsaved.clear());

const keepUnsaved = (id: string, html: string | undefined) => (html ? unsaved.set(id, html) : unsaved.delete(id));

/** Ends the editing of this message; another one's, begun meanwhile, goes on. */
const stopEditing =
  (message: EditedMessage): AppThunk =>
  (dispatch, getState) => {
    if (selectEdited(getState())?.id === message.id) dispatch(closeEditMessageModal());
  };

function EditorOf({ message, roomId }: { message: EditedMessage; roomId: number | null }) {
  const dispatch = useDispatch<AppDispatch>();
  const store = useStore<RootState>();
  const mentions = useMentionWiring(roomId);
  const before = desanitize(message.message);
  const { selfMentionKey } = mentions;
  // biome-ignore lint/correctness/useExhaustiveDependencies: an edit that arrives meanwhile must not replace what is typed
  const initialHtml = useMemo(
    () => mentionMarkupToEditorHtml(before, message.mentionTags, selfMentionKey),
    [message.id, selfMentionKey],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: a message has one editor for as long as it is edited
  useEffect(() => () => dispatch(stopEditing(message)), [message.id]);

  const close = () => {
    dispatch(showMentionsSuggestions(false));
    dispatch(stopEditing(message));
    focusComposer();
  };
  const cancel = () => {
    unsaved.delete(message.id);
    close();
  };
  const save = async (newMessage: string) => {
    if (!roomId || splitMentionTags(newMessage).body === before.trim()) return cancel();
    close();
    await dispatch(
      lateBound.getChatsActions().updateMessageAsync({ messageId: message.id, teamId: roomId, newMessage }),
    );
    const isRefused = store.getState().messages.byId.get(message.id)?.message === message.message;
    if (!isRefused) unsaved.delete(message.id);
  };
  return (
    <InlineMessageEditor
      initialHtml={initialHtml}
      unsavedHtml={unsaved.get(message.id)}
      onChange={(html) => keepUnsaved(message.id, html)}
      mentions={mentions}
      onSave={save}
      onCancel={cancel}
    />
  );
}

/** The editor of the message that the person is changing in its place. */
export function InlineMessageEditorContainer() {
  const message = useSelector(selectEdited);
  const chat = useSelector(selectOpenChat);
  return message && chat ? <EditorOf key={message.id} message={message} roomId={chat.teamId} /> : null;
}

import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { useDispatch, useSelector, useStore } from 'react-redux';
import { focusComposer } from '../../../composer/focus/focusComposer';
import { showMentionsSuggestions } from '../../../composer/mentions/mentionsSuggestionsActions';
import { useMentionWiring } from '../../../composer/mentions/useMentionWiring';
import { lateBound } from '../../../foundation/lateBound';
import { awayFields } from '../../../foundation/meantInput/writing';
import { mentionMarkupToEditorHtml } from '../../../foundation/messageText/editorHtml';
import { desanitize } from '../../../foundation/messageText/htmlEntities';
import { splitMentionTags } from '../../../foundation/messageText/mentionMarkup';
import { atSessionEnd } from '../../../foundation/session/sessionLife';
import type { AppDispatch, AppThunk, RootState } from '../../../foundation/store/store';
import { closeEditMessageModal, type EditedMessage } from '../../../modals/editMessageModal';
import { rowElementOf } from '../../list/rowElementOf';
import { selectOpenChat } from '../messageScene';
import { InlineMessageEditor } from './InlineMessageEditor';

const selectEdited = (state: RootState) => state.modals.editMessageModal.editMessageData;

/** Texts by their messages, for when the editor goes away without the person's doing, or the server refuses the text. */
const unsaved = new Map<string, string>();
atSessionEnd(() => unsaved.clear());

/** A message that is still being sent gets another id, but goes on being edited. */
const keyOf = ({ id, firstId = id }: EditedMessage) => firstId;

/** The editing that was drawn last: its row may have been scrolled away, and come back. */
let lastDrawn: EditedMessage | null = null;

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
  const isSent = useSelector(({ messages }: RootState) => Boolean(messages.byId.get(message.id)?.serverId));
  const before = desanitize(message.message);
  const { selfMentionKey } = mentions;
  const key = keyOf(message);
  const draft = `edit ${key}`;
  const [isBeginning] = useState(() => lastDrawn !== message);
  useEffect(() => {
    lastDrawn = message;
    awayFields.set(draft, () => rowElementOf(message.id));
  }, [message, draft]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: an edit that arrives meanwhile must not replace what is typed
  const initialHtml = useMemo(
    () => mentionMarkupToEditorHtml(before, message.mentionTags, selfMentionKey),
    [key, selfMentionKey],
  );
  // What is typed waits for the row to be drawn again.
  const leave = useEffectEvent(() => unsaved.has(key) || dispatch(stopEditing(message)));
  useEffect(() => () => void leave(), []);

  const close = () => {
    dispatch(showMentionsSuggestions(false));
    dispatch(stopEditing(message));
    awayFields.delete(draft);
    focusComposer();
  };
  const cancel = () => {
    unsaved.delete(key);
    close();
  };
  const save = async (newMessage: string) => {
    if (!roomId || splitMentionTags(newMessage).body === before.trim()) return cancel();
    close();
    await dispatch(
      lateBound.getChatsActions().updateMessageAsync({ messageId: message.id, teamId: roomId, newMessage }),
    );
    const isRefused = store.getState().messages.byId.get(message.id)?.message === message.message;
    if (!isRefused) unsaved.delete(key);
  };
  return (
    <InlineMessageEditor
      draft={draft}
      takesFocus={isBeginning}
      initialHtml={initialHtml}
      unsavedHtml={unsaved.get(key)}
      onChange={(html) => (html ? unsaved.set(key, html) : unsaved.delete(key))}
      mentions={mentions}
      canSave={isSent}
      onSave={save}
      onCancel={cancel}
    />
  );
}

/** The editor of the message that the person is changing in its place. */
export function InlineMessageEditorContainer() {
  const message = useSelector(selectEdited);
  const chat = useSelector(selectOpenChat);
  return message && chat ? <EditorOf key={keyOf(message)} message={message} roomId={chat.teamId} /> : null;
}

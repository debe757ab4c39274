import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { checkEditingAllowed } from '../../../composer/edit/checkEditingAllowed';
import { useUnfinishedEdit } from '../../../composer/edit/useUnfinishedEdit';
import { focusComposer } from '../../../composer/focus/focusComposer';
import { extractMentionsAndText } from '../../../composer/input/extractMentionsAndText';
import { showMentionsSuggestions } from '../../../composer/mentions/mentionsSuggestionsActions';
import { useMentionWiring } from '../../../composer/mentions/useMentionWiring';
import { fieldRestorers } from '../../../foundation/inputGuard/intendedTextField';
import { lateBound } from '../../../foundation/lateBound';
import { messageToEditorHtml } from '../../../foundation/messageText/editorHtml';
import type { AppDispatch, AppThunk, RootState } from '../../../foundation/store/store';
import { closeEditMessageModal, type EditedMessage } from '../../../modals/editMessageModal';
import { rowElementOf } from '../../list/rowElementOf';
import { selectOpenChat } from '../messageActionContext';
import { InlineMessageEditor } from './InlineMessageEditor';

const selectEdited = (state: RootState) => state.modals.editMessageModal.editMessageData;

/**
 * Returns an ID that stays the same when the message has been sent. If it changed, React would create the editor again
 * while the user is typing.
 */
const keyOf = ({ id, firstId = id }: EditedMessage) => firstId;

/**
 * The message that was edited last. If its editor appears again, for example after scrolling or a visit to another
 * chat, it must not take the focus.
 */
let lastDrawn: EditedMessage | null = null;

/** Stops editing this message. Does nothing if the user has already begun to edit another one. */
const stopEditing =
  (message: EditedMessage): AppThunk =>
  (dispatch, getState) => {
    if (selectEdited(getState())?.id === message.id) dispatch(closeEditMessageModal());
  };

function EditorOf({ message, roomId }: { message: EditedMessage; roomId: number | null }) {
  const dispatch = useDispatch<AppDispatch>();
  const mentions = useMentionWiring(roomId);
  const isSent = useSelector(({ messages }: RootState) => Boolean(messages.byId.get(message.id)?.serverId));
  const { selfMentionKey } = mentions;
  const key = keyOf(message);
  const draft = `edit ${key}`;
  const { readHtml, keepHtml, keepUntilSaved } = useUnfinishedEdit(message);
  const [unsavedHtml] = useState(readHtml);
  const [isBeginning] = useState(() => lastDrawn !== message);
  useEffect(() => {
    lastDrawn = message;
    fieldRestorers.set(draft, () => rowElementOf(message.id));
  }, [message, draft]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: an edit from another device must not replace the user's text
  const initialHtml = useMemo(() => messageToEditorHtml(message, selfMentionKey), [key, selfMentionKey]);
  const end = () => {
    dispatch(stopEditing(message));
    fieldRestorers.delete(draft);
  };
  // Stops editing when the editor is removed, for example by scrolling. If there are unsaved changes, the user can
  // instead continue when the row appears again.
  const leave = useEffectEvent(() => readHtml() || end());
  useEffect(() => () => void leave(), []);

  const close = () => {
    dispatch(showMentionsSuggestions(false));
    end();
    focusComposer();
  };
  const cancel = () => {
    keepHtml();
    close();
  };
  const save = (newMessage: string, awaitedMention?: string) => {
    if (!roomId || newMessage === extractMentionsAndText(initialHtml)) return cancel();
    if (!dispatch(checkEditingAllowed())) return;
    close();
    const edit = { messageId: message.id, teamId: roomId, newMessage, awaitedMention };
    void keepUntilSaved(() => dispatch(lateBound.getChatsActions().updateMessageAsync(edit)));
  };
  return (
    <InlineMessageEditor
      draft={draft}
      takesFocus={isBeginning}
      initialHtml={initialHtml}
      unsavedHtml={unsavedHtml}
      onChange={keepHtml}
      mentions={mentions}
      canSave={isSent}
      onSave={save}
      onCancel={cancel}
    />
  );
}

export function InlineMessageEditorContainer() {
  const message = useSelector(selectEdited);
  const chat = useSelector(selectOpenChat);
  return message && chat ? <EditorOf key={keyOf(message)} message={message} roomId={chat.teamId} /> : null;
}

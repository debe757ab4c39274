import { placeCaretAtEnd } from '../../../composer/input/caret';
import { messagePatternsOf } from '../../../foundation/messageText/messageClassifier';
import type { AppThunk } from '../../../foundation/store/store';
import { openEditMessageModal } from '../../../modals/editMessageModal';
import { freeList, rowElementOf } from '../../list/rowElementOf';
import { canEditMessage } from '../../menu/canEditMessage';
import { editRequestOf } from './editRequestOf';
import { INLINE_EDIT_ELEMENT_ID } from './inlineEditing';

/** Scrolls to a message that is out of view. The list must not return to its end when the editor appears. */
function scrollToMessage(key: string): void {
  const row = rowElementOf(key);
  const top = row?.getBoundingClientRect().top;
  row?.scrollIntoView({ block: 'nearest' });
  if (row?.getBoundingClientRect().top !== top) freeList();
}

/** Opens the user's last message in the open chat for editing. Returns false when it can't be edited. */
export const editLastMessage = (): AppThunk<boolean> => (dispatch, getState) => {
  const { auth, chats, messages, navigation, peopleData } = getState();
  const chat = chats.byId.get(navigation.selectedChatId);
  if (!chat || chat.multimediaMessageBody.length > 0) return false;
  const isOwn = (key: string) => {
    const message = messages.byId.get(key);
    const isShown = message && !message.isDeleted && !message.isSystemMsg && !message.threadOnly;
    return Boolean(isShown && message.userId != null && String(message.userId) === String(auth.currentUserId));
  };
  const message = messages.byId.get(chat.messageIds.findLast(isOwn));
  if (!message?.serverId) return false;
  const mayEdit = canEditMessage(message, {
    allowEditChatMessages: auth.conf.AllowEditChatMessages,
    currentUser: { ...peopleData.peopleById.get(auth.currentUserId), id: Number(auth.currentUserId) },
    regExps: messagePatternsOf(auth.domain),
  });
  if (!mayEdit) return false;
  scrollToMessage(message.id);
  dispatch(openEditMessageModal(editRequestOf(message, { inline: true })));
  // If the editor of this message is still open from before the user switched chats, it only needs the focus.
  const editor = document.getElementById(INLINE_EDIT_ELEMENT_ID);
  if (editor) placeCaretAtEnd(editor);
  return true;
};

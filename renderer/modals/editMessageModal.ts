import type { Message } from '../server/chatAdapters/records';
import { dialogMember } from './dialogMember';

type Known = 'id' | 'userId' | 'message' | 'createdAt' | 'chatId' | 'teamId' | 'mentionTags';

export interface EditedMessage extends Pick<Message, Known>, Partial<Pick<Message, 'serverId'>> {
  /** The message is edited in its own row, not in the dialog. */
  inline?: boolean;
}

interface EditMessageState {
  isOpenEditMessageModal: boolean;
  editMessageData: EditedMessage | null;
}

const initialState: EditMessageState = { isOpenEditMessageModal: false, editMessageData: null };

const { reducer, types } = dialogMember(initialState, {
  OPEN_EDIT_MESSAGE_MODAL: ({ messageData }: { messageData: EditedMessage }) => ({
    isOpenEditMessageModal: true,
    editMessageData: messageData,
  }),
  CLOSE_EDIT_MESSAGE_MODAL: () => initialState,
});

export const editMessageModal = reducer;

export const openEditMessageModal = (messageData: EditedMessage) => ({
  type: types.OPEN_EDIT_MESSAGE_MODAL,
  messageData,
});
export const closeEditMessageModal = () => ({ type: types.CLOSE_EDIT_MESSAGE_MODAL });

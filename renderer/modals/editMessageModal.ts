import type { ReplacedMessageId } from '../conversation/store/messagePanelActionTypes';
import type { Message } from '../server/chatAdapters/records';
import { createDialogReducer } from './createDialogReducer';

type Known = 'id' | 'userId' | 'message' | 'createdAt' | 'chatId' | 'teamId' | 'mentionTags';
type Optional = 'serverId' | 'bodyWithGroups';

export interface EditedMessage extends Pick<Message, Known>, Partial<Pick<Message, Optional>> {
  /** True when the message is edited in its own row, and not in the dialog. */
  inline?: boolean;
  /** The temporary ID of the message, if the user began to edit it while it was still being sent. */
  firstId?: string;
}

interface EditMessageState {
  isOpenEditMessageModal: boolean;
  editMessageData: EditedMessage | null;
}

const initialState: EditMessageState = { isOpenEditMessageModal: false, editMessageData: null };

const { reducer, types } = createDialogReducer(initialState, {
  OPEN_EDIT_MESSAGE_MODAL: ({ messageData }: { messageData: EditedMessage }) => ({
    isOpenEditMessageModal: true,
    editMessageData: messageData,
  }),
  MESSAGE_PANEL_REPLACE_MESSAGE_ID: ({ oldMessageId, newMessageId }: ReplacedMessageId, { editMessageData: edited }) =>
    edited?.id === oldMessageId
      ? { editMessageData: { ...edited, id: newMessageId, firstId: edited.firstId ?? oldMessageId } }
      : {},
  CLOSE_EDIT_MESSAGE_MODAL: () => initialState,
});

export const editMessageModal = reducer;

export const openEditMessageModal = (messageData: EditedMessage) => ({
  type: types.OPEN_EDIT_MESSAGE_MODAL,
  messageData,
});
export const closeEditMessageModal = () => ({ type: types.CLOSE_EDIT_MESSAGE_MODAL });

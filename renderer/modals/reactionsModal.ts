import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { messagePanelActionTypes, type ReplacedMessageId } from '../conversation/store/messagePanelActionTypes';

interface ReactionsState {
  isOpenReactionsModal: boolean;
  messageId: string;
  /** The first message of the thread, if the reactions belong to a reply. Otherwise null. */
  threadRootId: string | number | null;
  /** The reaction whose tab is selected, or "__all__" for the tab with all reactions. */
  activeTab: string;
}

const initialState: ReactionsState = { isOpenReactionsModal: false, messageId: '', threadRootId: null, activeTab: '' };

type Opened = PayloadAction<{ messageId: string; tab: string; threadRootId?: string | number | null }>;

const slice = createSlice({
  name: 'reactionsModal',
  initialState,
  reducers: {
    opened: (_state, { payload: { messageId, tab, threadRootId = null } }: Opened) => ({
      isOpenReactionsModal: true,
      messageId,
      threadRootId,
      activeTab: tab,
    }),
    closed: () => initialState,
    activeTabSet: (state, { payload }: PayloadAction<string>) => ({ ...state, activeTab: payload }),
  },
  extraReducers: (builder) => {
    // The server replaces the temporary ID of a new message. The dialog then continues to show the reactions of this
    // message.
    builder.addCase(messagePanelActionTypes.MESSAGE_PANEL_REPLACE_MESSAGE_ID, (state, action) => {
      const { oldMessageId, newMessageId } = action as unknown as ReplacedMessageId;
      if (state.threadRootId === null && state.messageId === oldMessageId) state.messageId = newMessageId;
    });
  },
});

export const reactionsModal = slice.reducer;
export const reactionsModalActions = slice.actions;

import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { messagePanelActionTypes, type ReplacedMessageId } from '../conversation/store/messagePanelActionTypes';

interface ReactionsState {
  isOpenReactionsModal: boolean;
  messageId: string;
  /** Set for a reply in a thread, whose id is the server's from the start. */
  threadRootId: string | number | null;
  /** A reaction's key, or "__all__". */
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
    // A message that was still being sent has got its lasting id.
    builder.addCase(messagePanelActionTypes.MESSAGE_PANEL_REPLACE_MESSAGE_ID, (state, action) => {
      const { oldMessageId, newMessageId } = action as unknown as ReplacedMessageId;
      if (state.threadRootId === null && state.messageId === oldMessageId) state.messageId = newMessageId;
    });
  },
});

export const reactionsModal = slice.reducer;
export const reactionsModalActions = slice.actions;

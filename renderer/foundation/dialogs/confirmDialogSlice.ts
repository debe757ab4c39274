import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

type Callback = () => void;
type Id = string | number;

/** A question that one of the fixed kinds of dialog asks. */
export type ConfirmRequest =
  | { kind: 'leaveGroup' | 'deleteGroup'; chatId: string; teamId: Id; teamName: string }
  | { kind: 'removeMember'; memberId: Id; memberName: string; groupName: string; memberEmailId: string | null }
  | { kind: 'markAllAsRead' | 'markChatAsRead' }
  /** `losses`: a sentence about what is lost besides. */
  | { kind: 'clearCache'; losses?: string }
  | { kind: 'deleteMessages'; messageIds: string[] }
  | { kind: 'switchAccount'; email: string; isLoggedIn: boolean; losses?: string; onSwitch: Callback }
  | { kind: 'importantMessage'; onSend?: Callback; onCancel?: Callback }
  | { kind: 'readReceipt'; onSend?: Callback; onCancel?: Callback }
  | {
      kind: 'groupExists';
      existingGroupName?: string;
      newGroupName?: string;
      onOpenExisting?: Callback;
      onCreateNew?: Callback;
    };

export interface Notice {
  kind: 'notice';
  title: string;
  message: string;
  /** The message is markup of our own. */
  html: boolean;
  errorIcon: boolean;
}

/** These are about the chat that is open when they are asked. */
const ofOpenChat: ReadonlyArray<ConfirmRequest['kind']> = [
  'deleteMessages',
  'markChatAsRead',
  'removeMember',
  'importantMessage',
  'readReceipt',
];

export const isOfOpenChat = (question: ConfirmRequest | null): boolean =>
  question !== null && ofOpenChat.includes(question.kind);

interface ConfirmDialogState {
  question: ConfirmRequest | null;
  notice: Notice | null;
}

const initialState: ConfirmDialogState = { question: null, notice: null };

/** At most one question and one notice at a time; a new one takes the place of the last. */
const slice = createSlice({
  name: 'confirmDialog',
  initialState,
  reducers: {
    openConfirmDialog: (state, { payload }: PayloadAction<ConfirmRequest>) => ({ ...state, question: payload }),
    closeConfirmDialog: (state) => ({ ...state, question: null }),
    showNotice: (state, { payload }: PayloadAction<Notice>) => ({ ...state, notice: payload }),
    clearNotice: (state) => ({ ...state, notice: null }),
  },
});

export const confirmDialog = slice.reducer;
export const { openConfirmDialog, closeConfirmDialog, showNotice, clearNotice } = slice.actions;

interface WithDialogs {
  modals: { confirmDialog: ConfirmDialogState };
}

export const selectQuestion = (state: WithDialogs): ConfirmRequest | null => state.modals.confirmDialog.question;
export const selectNotice = (state: WithDialogs): Notice | null => state.modals.confirmDialog.notice;

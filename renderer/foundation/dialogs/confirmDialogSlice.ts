import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

type Callback = () => void;
type Id = string | number;

/** A question to the user. `kind` selects its text and buttons. */
export type ConfirmRequest =
  | { kind: 'leaveGroup' | 'deleteGroup'; chatId: string; teamId: Id; teamName: string }
  | { kind: 'removeMember'; memberId: Id; memberName: string; groupName: string; memberEmailId: string | null }
  | { kind: 'deleteProfilePhoto' | 'markAllAsRead' | 'markChatAsRead' }
  /** `losses` warns about uploads that the action would interrupt. */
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
  /** True when the message is HTML. It isn't escaped, so it must only contain texts of the app. */
  html: boolean;
  errorIcon: boolean;
}

/** Questions about the open chat. They are cancelled when the user opens another chat. */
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

/**
 * Holds at most one question and one notice. A new question replaces the old question, and a new notice the old notice.
 */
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

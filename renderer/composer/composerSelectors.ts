/*
 * Reads the composer's part of the store, with fallbacks for a missing chat ID or entry.
 */
import type { RootState } from '../foundation/store/store';

/**
 * Shared by all chats without an entry, because a new object per call would look like a change to
 * `useSelector` and cause needless renders.
 */
const NOT_SCHEDULING = { submitting: false, error: null };

export const selectComposerPoll = (state: RootState) => state.composer.poll;
export const selectComposerBackup = (state: RootState, chatId: string | null | undefined) =>
  (chatId && state.composer.backup[chatId]) || null;
export const selectBackupDialog = (state: RootState) => state.composer.backupDialog;
export const selectComposerConfirm = (state: RootState) => state.composer.confirm;
export const selectFormatOffer = (state: RootState) => state.composer.formatOffer ?? null;
export const selectComposerVoice = (state: RootState) => state.composer.voice;
export const selectComposerScheduling = (state: RootState, chatId: string | null | undefined) =>
  (chatId && state.composer.scheduling[chatId]) || NOT_SCHEDULING;

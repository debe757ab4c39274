import type { Action } from '@reduxjs/toolkit';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { putBackDraft } from '../send/putBackDraft';

/**
 * Dispatches a change of a room's list. When the message that is being corrected goes out with it, the correction waits in
 * the chat's composer.
 */
export const keepCorrection =
  (roomId: number | string, change: Action): AppThunk =>
  (dispatch, getState) => {
    const { editing, byRoom } = getState().scheduled;
    const stored = byRoom[roomId]?.items.find(({ id }) => id === editing?.id);
    dispatch(change);
    const text = editing?.text.trim();
    const isOver = stored !== undefined && getState().scheduled.editing?.id !== editing?.id;
    const chatId = findChatByRoomId(getState(), roomId)?.id;
    if (!isOver || !text || text === stored.body.trim() || !chatId) return;
    dispatch(putBackDraft({ chatId, html: markupToEditorHtml(text) }));
    showToast('chat_scheduled_went_out', 'info', { autoClose: 6000 });
  };

import type { Action } from '@reduxjs/toolkit';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { putBackDraft } from '../send/putBackDraft';

/**
 * Dispatches a change of a room's list. Where a message goes out with it that was being corrected, the correction waits in
 * the chat's composer.
 */
export const keepCorrection =
  (roomId: number | string, change: Action): AppThunk =>
  (dispatch, getState) => {
    const listed = () => getState().scheduled.byRoom[roomId]?.items ?? [];
    const { editing, corrections } = getState().scheduled;
    const before = listed();
    dispatch(change);
    const chatId = findChatByRoomId(getState(), roomId)?.id;
    for (const { id, body } of before) {
      const text = (editing?.id === id ? editing.text : corrections[id])?.trim();
      if (!chatId || !text || text === body.trim() || listed().some((item) => item.id === id)) continue;
      dispatch(putBackDraft({ chatId, html: markupToEditorHtml(text) }));
      showToast('chat_scheduled_went_out', 'info', { autoClose: 6000 });
    }
  };

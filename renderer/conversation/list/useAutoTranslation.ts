/*
 * Requests automatic translation of a chat when it is first shown and whenever its message count
 * or the chat itself changes, except while it's empty.
 */
import { useEffect } from 'react';
import { useDispatch } from 'react-redux';
import type { AppDispatch } from '../../foundation/store/store';
import { autoTranslateRoomMessagesAsync } from '../translation/autoTranslateRoomMessagesAsync';

export function useAutoTranslation(chatId: string, messageCount: number): void {
  const dispatch = useDispatch<AppDispatch>();
  useEffect(() => {
    if (messageCount > 0) void dispatch(autoTranslateRoomMessagesAsync(chatId));
  }, [dispatch, chatId, messageCount]);
}

import { useEffect } from 'react';
import { useDispatch } from 'react-redux';
import type { AppDispatch } from '../../foundation/store/store';
import { autoTranslateRoomMessagesAsync } from '../translation/autoTranslateRoomMessagesAsync';

/** Asks for the translation of what comes into a room where the person wants that. */
export function useAutoTranslation(chatId: string, messageCount: number): void {
  const dispatch = useDispatch<AppDispatch>();
  useEffect(() => {
    if (messageCount > 0) void dispatch(autoTranslateRoomMessagesAsync(chatId));
  }, [dispatch, chatId, messageCount]);
}

import { useState } from 'react';
import { useDispatch, useSelector, useStore } from 'react-redux';
import { selectCurrentUserId } from '../../../auth/authSelectors';
import type { AppDispatch, RootState } from '../../../foundation/store/store';
import { autoTranslateRoomMessagesAsync } from '../../translation/autoTranslateRoomMessagesAsync';
import {
  dismissAutoTranslateSuggestion,
  isAutoTranslateOn,
  readSuggestDismissed,
  setAutoTranslate,
} from '../../translation/autoTranslateRooms';
import { AutoTranslateSuggestion } from './AutoTranslateSuggestion';
import { hasMixedScripts } from './hasMixedScripts';

interface SuggestionProps {
  chatId: string;
  roomId: number | null;
  messageIds: readonly string[];
}

/** Offers to translate a room by itself once people write there in several languages. */
export function AutoTranslateSuggestionContainer({ chatId, roomId, messageIds }: SuggestionProps) {
  const dispatch = useDispatch<AppDispatch>();
  const { getState } = useStore<RootState>();
  const currentUserId = useSelector(selectCurrentUserId);
  const [answeredRoom, setAnsweredRoom] = useState<number | null>(null);
  if (!roomId || answeredRoom === roomId) return null;
  const messageOf = (key: string) => getState().messages.byId.get(key);
  if (!hasMixedScripts({ messageIds, messageOf, currentUserId })) return null;
  if (isAutoTranslateOn(roomId) || readSuggestDismissed()[roomId]) return null;
  return (
    <AutoTranslateSuggestion
      onTurnOn={() => {
        setAutoTranslate(roomId, true);
        void dispatch(autoTranslateRoomMessagesAsync(chatId));
        setAnsweredRoom(roomId);
      }}
      onDismiss={() => {
        dismissAutoTranslateSuggestion(roomId);
        setAnsweredRoom(roomId);
      }}
    />
  );
}

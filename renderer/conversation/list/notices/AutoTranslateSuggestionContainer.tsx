/*
 * Decides in idle time whether to offer automatic translation for a room, and carries out the
 * user's answer. An effect repeats the decision when the room or its message list changes, and
 * keeps the result in `isOffered`. Both answers are recorded for the room and hide the strip at
 * once.
 */
import { useEffect, useState } from 'react';
import { useDispatch, useStore } from 'react-redux';
import { selectCurrentUserId } from '../../../auth/authSelectors';
import type { AppDispatch, RootState } from '../../../foundation/store/store';
import { autoTranslateRoomMessagesAsync } from '../../translation/autoTranslateRoomMessagesAsync';
import {
  dismissAutoTranslateSuggestion,
  isAutoTranslateOn,
  readSuggestDismissed,
  setAutoTranslate,
} from '../../translation/autoTranslateRooms';
import { showTranslations } from '../../translation/showTranslations';
import { AutoTranslateSuggestion } from './AutoTranslateSuggestion';
import { hasMixedScripts } from './hasMixedScripts';

interface SuggestionProps {
  chatId: string;
  roomId: number | null;
  messageIds: readonly string[];
}

const isAnswered = (roomId: number) => isAutoTranslateOn(roomId) || readSuggestDismissed()[roomId] === true;

/** Offers automatic translation when people in a chat write in different scripts, for example Latin and Cyrillic. */
export function AutoTranslateSuggestionContainer({ chatId, roomId, messageIds }: SuggestionProps) {
  const dispatch = useDispatch<AppDispatch>();
  // `getState` reads the messages when the idle callback runs. A selector would render this
  // component again with each change of the messages.
  const { getState } = useStore<RootState>();
  const [isOffered, setOffered] = useState(false);
  useEffect(() => {
    const handle = requestIdleCallback(() => {
      const messageOf = (key: string) => getState().messages.byId.get(key);
      const conversation = { messageIds, messageOf, currentUserId: selectCurrentUserId(getState()) };
      // Without a room ID, there is nothing to record an answer under. The script check comes
      // last, because it has to go through messages.
      setOffered(roomId !== null && !isAnswered(roomId) && hasMixedScripts(conversation));
    });
    // Drops a check that hasn't run yet, so that it can't set a result for the previous room or
    // message list.
    return () => cancelIdleCallback(handle);
  }, [getState, roomId, messageIds]);

  const turnOn = () => {
    setAutoTranslate(roomId, true);
    dispatch(showTranslations(chatId, true));
    void dispatch(autoTranslateRoomMessagesAsync(chatId));
    setOffered(false);
  };
  const dismiss = () => {
    dismissAutoTranslateSuggestion(roomId);
    setOffered(false);
  };
  return isOffered && <AutoTranslateSuggestion onTurnOn={turnOn} onDismiss={dismiss} />;
}

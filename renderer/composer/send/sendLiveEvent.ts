/*
 * Records a typing event in the chat it belongs to, and for composing also the time. A failure is
 * logged and goes no further, so the caller never has to handle one.
 */
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { typingStates } from '../../foundation/database/typingStates';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { setLastTypingTime } from './draftActions';

type Id = number | string | null | undefined;
type TypingState = (typeof typingStates)[keyof typeof typingStates];

/** Stores whether the user is typing in a chat's composer. `triggerTarnisTyping` tells the other users. */
export const sendLiveEvent =
  (
    event: TypingState,
    _userId?: Id,
    _roomId?: Id,
    _userName?: string | null,
    _clear?: boolean,
    chatId?: string,
  ): AppThunk =>
  (dispatch, getState) => {
    try {
      const isComposing = event === typingStates.COMPOSING;
      if (isComposing) dispatch(setLastTypingTime(Date.now()));
      // Composing counts for the chat that is open, whatever `chatId` says. Any other event needs
      // `chatId`, and without it nothing is stored.
      const id = isComposing ? getState().navigation.selectedChatId : chatId;
      if (id) dispatch(updateChat({ id, lastTypingEvent: event }));
    } catch (failure) {
      log.error('[SendBar/actions]', failure);
    }
  };

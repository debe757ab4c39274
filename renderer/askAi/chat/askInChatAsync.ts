import { chatDisplayName } from '../../chats/store/chatDisplayName';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { selectAskAiDockAvailable } from '../../navigation/askAiDockSelectors';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { askAiActions } from '../state/askAiSlice';
import type { AskAiChatVerbAsk } from '../turn/askAiChatVerb';
import { selectCatchUpSinceMessageId } from './selectCatchUpSinceMessageId';

/** Asks the assistant about a chat. The assistant's code is loaded only when it is first needed. */
export const askInChatAsync =
  (ask: AskAiChatVerbAsk): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const { verb, roomId, sinceMessageId = null } = ask;
    const chat = verb === 'catch_up' && !sinceMessageId ? findChatByRoomId(getState(), roomId) : undefined;
    const since = chat ? selectCatchUpSinceMessageId(getState(), chat.id) : sinceMessageId;
    const { askAiChatVerb } = await import('../turn/askAiChatVerb');
    if (stillSignedIn()) dispatch(askAiChatVerb({ ...ask, sinceMessageId: since }));
  };

const catchUpPrompt = (room: string): string =>
  room ? fillTemplate('ask_ai_catch_up_prompt', { room }) : translator.__('ask_ai_catch_up_prompt_generic');

/**
 * Asks the assistant to summarise the unread messages. The summary appears in the panel next to the chat. If the
 * company has disabled this panel, opens the assistant's own page with a prepared question instead.
 */
export const catchUpOnChatAsync =
  (chatId: string, firstUnreadId?: number | null): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const state = getState();
    const chat = state.chats.byId.get(chatId);
    if (!chat) return;
    if (selectAskAiDockAvailable(state) && chat.teamId) {
      const place = { roomId: chat.teamId, threadRootId: null, sinceMessageId: firstUnreadId };
      await dispatch(askInChatAsync({ verb: 'catch_up', ...place }));
      return;
    }
    dispatch(askAiActions.askAiDraftSeeded({ draft: catchUpPrompt(chatDisplayName(state, chat)) }));
    dispatch(navigationSliceActions.openAskAiPanel(true));
  };

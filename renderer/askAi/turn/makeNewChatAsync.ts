import { selectSessionId } from '../../auth/authSelectors';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { filledTextOrNull, isPayload } from '../../server/chatAdapters/valueRules';
import { NoResponse, requireResponse } from '../../server/requireResponse';
import { createAskAiConversation } from '../service/conversations';
import { askAiActions } from '../state/askAiSlice';
import { currentAskAiTurn } from './askAiTurn';

let making: Promise<void> | null = null;
atSessionEnd(() => {
  making = null;
});

const make = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  const { conversation } = requireResponse(await createAskAiConversation(selectSessionId(getState())));
  const conversationId = isPayload(conversation) && filledTextOrNull(conversation.id);
  if (!conversationId) throw new NoResponse();
  if (!stillSignedIn()) return;
  dispatch(askAiActions.askAiNewChatMade({ conversationId }));
  // A question that was asked before the chat existed is waiting for this ID.
  const turn = currentAskAiTurn();
  if (turn) turn.conversationId ??= conversationId;
};

/**
 * Creates the new chat on the server. The first question must wait for this, because without the chat's ID it could end
 * up in another conversation.
 */
export const makeNewChatAsync = (): AppThunk<Promise<void>> => (dispatch) => {
  if (!making) {
    const run: Promise<void> = dispatch(make()).finally(() => {
      if (making === run) making = null;
    });
    making = run;
  }
  return making;
};

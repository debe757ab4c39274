/*
 * Stops the answer in progress by one of two paths, chosen by `accepted`. Before the server has
 * taken the question, only the shared turn is marked, and the sending thunk calls in again later.
 * Afterwards, an HTTP request cancels the answer, and the turn ends with or without an error.
 */
import { selectSessionId } from '../../auth/authSelectors';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { describeFailure } from '../../server/chatAdapters/failures';
import { cancelAskAiStream } from '../service/conversations';
import { askAiActions } from '../state/askAiSlice';
import { armAskAiWatchdog, endAskAiTurn, failAskAiAnswer, SHORT_WATCHDOG_MS } from './askAiCable';
import { askAiScopeKey } from './askAiScopeKey';
import { currentAskAiTurn, isLiveAskAiTurn } from './askAiTurn';
import { flushBufferedText } from './bufferAnswerText';

const stopping = () => askAiActions.askAiStatusChanged({ statusText: 'ask_ai_stopping' });

/** Cancels the answer that is being written. The text that has already arrived is kept. */
export const cancelAskAiStreamAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const turn = currentAskAiTurn();
  // A cancel that is repeated while the first one is under way sends no second request.
  // `beginAskAiTurn` starts the next turn with false.
  if (turn?.cancelInFlight) return;
  dispatch(flushBufferedText());
  if (turn && !turn.accepted && isLiveAskAiTurn(getState(), turn)) {
    // The server has not confirmed the question yet. `sendAskAiQuestionAsync` cancels the answer as soon as it has.
    turn.cancelled = true;
    dispatch(stopping());
    return;
  }
  const token = selectSessionId(getState());
  const scope = askAiScopeKey(getState());
  const { conversationId } = getState().askAi;
  // During the request, the user may sign out or ask something else. The outcome must then not end
  // the newer turn.
  const isStill = () => turn === currentAskAiTurn() && askAiScopeKey(getState()) === scope;
  if (turn) {
    turn.cancelled = true;
    turn.cancelInFlight = true;
    dispatch(stopping());
    dispatch(armAskAiWatchdog(SHORT_WATCHDOG_MS));
  }
  try {
    // Without a token or a conversation, nothing is requested, and the answer still ends locally.
    if (token && conversationId) await cancelAskAiStream(token, conversationId);
  } catch (failure) {
    log.warn('[askAi/thunks]', 'HTTP cancel failed', describeFailure(failure));
    if (!isStill() || getState().askAi.conversationId !== conversationId) return;
    dispatch(failAskAiAnswer('ask_ai_cancel_failed'));
    dispatch(endAskAiTurn());
    return;
  }
  if (!isStill()) return;
  dispatch(askAiActions.askAiCancelled());
  dispatch(endAskAiTurn());
};

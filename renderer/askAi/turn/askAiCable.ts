import { selectSessionId } from '../../auth/authSelectors';
import { log } from '../../foundation/log/log';
import { atSessionEnd, startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { describeFailure } from '../../server/chatAdapters/failures';
import { requireResponse } from '../../server/requireResponse';
import { loadAskAiHistoryAsync } from '../loaders/loadAskAiHistoryAsync';
import { mintCableToken } from '../service/conversations';
import { askAiActions } from '../state/askAiSlice';
import type { AskAiStreamEvent } from '../stream/handleAskAiStreamFrame';
import { type AskAiStreamClient, openAskAiCable } from '../stream/openAskAiCable';
import { applyAskAiStreamEvent } from './applyAskAiStreamEvent';
import { askAiScopeKey } from './askAiScopeKey';
import { type AskAiTurn, currentAskAiTurn, isLiveAskAiTurn, leaveAskAiTurn } from './askAiTurn';
import { flushBufferedText } from './bufferAnswerText';
import { readFinishedAnswerAsync } from './readFinishedAnswerAsync';

/**
 * This file manages the only WebSocket connection for the assistant's written answers. After an answer, the connection
 * stays open for a while, for late data and the next question.
 */

const WATCHDOG = 'askAi/watchdog';
const RECONNECT = 'askAi/reconnect';
const KEEP_OPEN = 'askAi/keepOpen';
const WATCHDOG_MS = 90_000;
/**
 * Milliseconds without an event after which an answer fails. Replaces `WATCHDOG_MS` while the connection is being
 * restored or the answer is being cancelled.
 */
export const SHORT_WATCHDOG_MS = 30_000;
const RECONNECT_MS = 5000;
const KEEP_OPEN_MS = 120_000;

let client: AskAiStreamClient | null = null;
/** Identifies the user to whom the connection belongs. Already set while the connection is being opened. */
let clientScope: string | null = null;
let connecting: Promise<void> | null = null;
/** Increased when a connection is closed, so that its late events are ignored. */
let generation = 0;

export const openAskAiClient = (): AskAiStreamClient | null => client;

export const isForeignAskAiClient = (state: RootState): boolean =>
  clientScope !== null && clientScope !== askAiScopeKey(state);

/** True when the connection was lost. Its token may have expired, so the next question needs a new connection. */
export const isLostAskAiClient = (): boolean => client?.isActive() === false;

export const stopKeepingAskAiOpen = (): void => stopSessionTimer(KEEP_OPEN);

function closeAskAiCable(): void {
  stopKeepingAskAiOpen();
  stopSessionTimer(RECONNECT);
  const closed = client;
  generation += 1;
  connecting = null;
  client = null;
  clientScope = null;
  closed?.close();
}

atSessionEnd(() => {
  leaveAskAiTurn();
  closeAskAiCable();
});

/** Ends the current answer with an error message. The text that has already arrived is kept. */
export const failAskAiAnswer =
  (message: string): AppThunk =>
  (dispatch, getState) => {
    dispatch(flushBufferedText());
    if (getState().askAi.status === 'streaming') dispatch(askAiActions.askAiStreamFailed({ message }));
  };

export const endAskAiTurn =
  ({ keepOpen = false } = {}): AppThunk =>
  () => {
    stopSessionTimer(WATCHDOG);
    stopSessionTimer(RECONNECT);
    leaveAskAiTurn();
    if (!keepOpen || !client) {
      closeAskAiCable();
      return;
    }
    stopKeepingAskAiOpen();
    startSessionTimer(KEEP_OPEN, KEEP_OPEN_MS, closeAskAiCable);
  };

const breakOff =
  (message: string): AppThunk =>
  (dispatch) => {
    dispatch(failAskAiAnswer(message));
    dispatch(endAskAiTurn());
  };

/**
 * Ends the current answer and closes the connection. With `preserveStream`, does nothing while an answer is being
 * written.
 */
export const disconnectAskAiStream =
  ({ preserveStream = false } = {}): AppThunk =>
  (dispatch, getState) => {
    if (preserveStream && isLiveAskAiTurn(getState(), currentAskAiTurn())) return;
    dispatch(breakOff('ask_ai_connection_lost'));
  };

const isAwaitingYes = ({ askAi }: RootState) => {
  const confirmation = askAi.messages.at(-1)?.confirmation;
  return confirmation !== undefined && !confirmation.resolved;
};

/**
 * Starts the time limit for the next event. If no event arrives within `waitMs` milliseconds, restores the connection.
 * If that was already tried, the server hasn't accepted the question, or the answer is being cancelled, ends the answer
 * with an error. Keeps waiting while the user still has to confirm an action.
 */
export const armAskAiWatchdog =
  (waitMs: number = WATCHDOG_MS): AppThunk =>
  (dispatch, getState) => {
    stopSessionTimer(WATCHDOG);
    const turn = currentAskAiTurn();
    if (!turn) return;
    startSessionTimer(WATCHDOG, waitMs, () => {
      const isLive = isLiveAskAiTurn(getState(), turn);
      if (isLive && isAwaitingYes(getState()) && !turn.cancelled && !turn.recovering) dispatch(armAskAiWatchdog());
      else if (isLive) dispatch(recoverAskAiStream());
      else if (turn === currentAskAiTurn()) dispatch(breakOff('ask_ai_connection_lost'));
    });
  };

/** Restores a lost connection, but only once for each answer. */
const recoverAskAiStream = (): AppThunk => (dispatch, getState) => {
  const turn = currentAskAiTurn();
  if (!isLiveAskAiTurn(getState(), turn) || !turn.accepted || turn.recovering || turn.cancelled) {
    const isStopping = turn?.cancelled && isLiveAskAiTurn(getState(), turn);
    dispatch(breakOff(isStopping ? 'ask_ai_cancel_failed' : 'ask_ai_connection_lost'));
    return;
  }
  turn.recovering = true;
  turn.hasGap = true;
  closeAskAiCable();
  dispatch(askAiActions.askAiStatusChanged({ statusText: 'ask_ai_reconnecting' }));
  dispatch(armAskAiWatchdog(SHORT_WATCHDOG_MS));
  void dispatch(ensureAskAiCable());
};

/**
 * Loads the messages that are missing in the conversation of a finished answer. Tries twice, because the first response
 * is ignored when the suggested questions arrive before it.
 */
const loadRest =
  (turn: AskAiTurn, conversationId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const load = () => dispatch(loadAskAiHistoryAsync(conversationId));
    const isOpen = () => getState().askAi.conversationId === conversationId;
    if ((await load()) || (isOpen() && (await load()))) turn.lacksHistory = false;
  };

const takeEvent =
  (event: AskAiStreamEvent): AppThunk =>
  (dispatch, getState) => {
    // Suggested questions arrive after the answer has ended, so they are handled even if no answer is being written.
    if (event.type === 'answer_extras') {
      dispatch(applyAskAiStreamEvent(event));
      return;
    }
    const turn = currentAskAiTurn();
    if (!isLiveAskAiTurn(getState(), turn) || !turn.accepted) return;
    // The answer stops growing at once. Otherwise, users would click "Stop" again, and send their next question too early
    // if the button has become "Send" meanwhile.
    if (turn.cancelled && ['delta', 'status', 'tool'].includes(event.type)) {
      turn.hasGap = true;
      return;
    }
    const isComplete = event.type === 'complete';
    // After a lost connection, a part of the answer's text is missing, so new parts can't be added. The whole text
    // arrives at the end of the answer.
    if (turn.hasGap && event.type === 'delta') {
      dispatch(askAiActions.askAiStatusChanged({ statusText: 'ask_ai_progress_writing' }));
    } else dispatch(applyAskAiStreamEvent(event));
    const isMoreToRead = isComplete && (turn.lacksHistory || (turn.hasGap && !event.answer));
    if (isMoreToRead && turn.conversationId) void dispatch(loadRest(turn, turn.conversationId));
    if (getState().askAi.status !== 'streaming') dispatch(endAskAiTurn({ keepOpen: isComplete }));
    else if (!isComplete) dispatch(armAskAiWatchdog());
  };

/** If the answer was finished while the connection was lost, loads the end of the answer from the server. */
const takeUnheardEnd = (): AppThunk<Promise<void>> => async (dispatch) => {
  const turn = currentAskAiTurn();
  if (!turn?.hasGap || !turn.conversationId) return;
  try {
    const finished = await dispatch(readFinishedAnswerAsync(turn.conversationId));
    if (finished?.event && turn === currentAskAiTurn()) dispatch(takeEvent(finished.event));
  } catch (failure) {
    log.warn('[askAi/thunks]', 'answer not looked up', describeFailure(failure));
  }
};

const connect =
  (scope: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    clientScope = scope;
    const ownGeneration = generation;
    const isCurrent = () => generation === ownGeneration && askAiScopeKey(getState()) === scope;
    const whileCurrent =
      <Values extends unknown[]>(run: (...values: Values) => void) =>
      (...values: Values) => {
        if (isCurrent()) run(...values);
      };
    const recoverOrClose = () => {
      if (currentAskAiTurn()) dispatch(recoverAskAiStream());
      else closeAskAiCable();
    };
    try {
      const grant = requireResponse(await mintCableToken(selectSessionId(getState())));
      if (!isCurrent()) return;
      client = openAskAiCable(grant.websocket.url, grant.cable_token, undefined, {
        onEvent: whileCurrent((event) => dispatch(takeEvent(event))),
        onConnected: whileCurrent(() => {
          stopSessionTimer(RECONNECT);
          void dispatch(takeUnheardEnd());
        }),
        onDisconnected: whileCurrent(() => {
          const turn = currentAskAiTurn();
          if (!turn) {
            closeAskAiCable();
            return;
          }
          turn.hasGap = true;
          startSessionTimer(RECONNECT, RECONNECT_MS, whileCurrent(recoverOrClose));
        }),
        onRejected: whileCurrent(recoverOrClose),
      });
      const turn = currentAskAiTurn();
      if (isLiveAskAiTurn(getState(), turn) && turn.accepted) client.ensureSubscribed(turn.conversationId ?? '');
    } catch (failure) {
      if (!isCurrent()) return;
      log.warn('[askAi/thunks]', 'Ask AI connection unavailable', describeFailure(failure));
      const turn = currentAskAiTurn();
      if (isLiveAskAiTurn(getState(), turn) && turn.accepted) dispatch(breakOff('ask_ai_connection_lost'));
      else closeAskAiCable();
    }
  };

/** Opens the connection for the signed-in user, unless it is already open. */
export const ensureAskAiCable = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const scope = askAiScopeKey(getState());
  const isLost = getState().askAi.status === 'streaming' && !isLiveAskAiTurn(getState(), currentAskAiTurn());
  if (scope === null || isForeignAskAiClient(getState()) || isLost) dispatch(disconnectAskAiStream());
  if (scope === null || client) return;
  if (!connecting) {
    const run: Promise<void> = dispatch(connect(scope)).finally(() => {
      if (connecting === run) connecting = null;
    });
    connecting = run;
  }
  await connecting;
};

import type { RootState } from '../../foundation/store/store';
import type { AskAiChatPlace } from '../service/conversations';
import { askAiScopeKey } from './askAiScopeKey';

/** The state of a question and its answer. */
export interface AskAiTurn {
  /** Identifies the user who asked, see `askAiScopeKey`. */
  scope: string | null;
  /** Null until the server has created the conversation. */
  conversationId: string | null;
  chatPlace: AskAiChatPlace | null;
  /**
   * True when the question was asked before the earlier messages of the conversation had been loaded. They are loaded
   * after the answer. If there is no answer, they are loaded after the next one.
   */
  lacksHistory: boolean;
  /** True when the server has received the question. */
  accepted: boolean;
  /** True once the app has begun to restore the connection. The app does this only once for each answer. */
  recovering: boolean;
  /** True after the connection was lost. A part of the text may be missing, so new parts can't be added. */
  hasGap: boolean;
  cancelled: boolean;
  cancelInFlight: boolean;
  /** True when the last message can be the response to a form or confirmation instead of the answer to the question. */
  hasOtherAnswers: boolean;
}

let current: AskAiTurn | null = null;
let last: AskAiTurn | null = null;
/** Number of forms and confirmations that are being sent. */
let underWay = 0;

export const currentAskAiTurn = (): AskAiTurn | null => current;

/** Returns the latest question, even if its answer has ended. */
export const lastAskAiTurn = (): AskAiTurn | null => last;

export function beginAskAiTurn(
  turn: Pick<AskAiTurn, 'scope' | 'conversationId' | 'chatPlace' | 'lacksHistory'>,
): AskAiTurn {
  const lackedHistory = last?.lacksHistory === true && last.conversationId === turn.conversationId;
  last = {
    ...turn,
    lacksHistory: turn.lacksHistory || lackedHistory,
    accepted: false,
    recovering: false,
    hasGap: false,
    cancelled: false,
    cancelInFlight: false,
    hasOtherAnswers: underWay > 0,
  };
  current = last;
  return last;
}

/**
 * Sends a form or confirmation. The server adds a separate response to the conversation, which must not be mistaken for
 * the answer to the last question.
 */
export async function sendBesideAskAiTurn<Result>(send: () => Promise<Result>): Promise<Result> {
  underWay += 1;
  if (last) last.hasOtherAnswers = true;
  try {
    return await send();
  } finally {
    underWay -= 1;
  }
}

export function leaveAskAiTurn(): void {
  current = null;
}

/** True while this answer is being written and its conversation is open. */
export function isLiveAskAiTurn(state: RootState, turn: AskAiTurn | null): turn is AskAiTurn {
  const { status, conversationId } = state.askAi;
  return (
    turn !== null &&
    turn === current &&
    turn.scope === askAiScopeKey(state) &&
    status === 'streaming' &&
    conversationId === turn.conversationId
  );
}

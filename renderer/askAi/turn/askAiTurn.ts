import type { RootState } from '../../foundation/store/store';
import type { AskAiChatPlace } from '../service/conversations';
import { askAiScopeKey } from './askAiScopeKey';

/** One question and the way to its answer. */
export interface AskAiTurn {
  /** Who asked. */
  scope: string | null;
  /** Where it was asked. Null until the server has made the conversation. */
  conversationId: string | null;
  /** What in the chats it is about. */
  chatPlace: AskAiChatPlace | null;
  /** The earlier conversation was not known yet: it follows with the answer. */
  lacksHistory: boolean;
  /** The server has taken the question. */
  accepted: boolean;
  /** The stream has broken once and is being taken up again. */
  recovering: boolean;
  /** The stream has broken since: words may be lost, and what comes now would follow a hole. */
  hasGap: boolean;
  /** The person asked to stop. */
  cancelled: boolean;
  cancelInFlight: boolean;
  /** A form or an action was answered meanwhile: the last words in the conversation may be those. */
  hasOtherAnswers: boolean;
}

let current: AskAiTurn | null = null;
let last: AskAiTurn | null = null;
/** Forms and actions that are on their way. */
let underWay = 0;

export const currentAskAiTurn = (): AskAiTurn | null => current;

/** The latest one, also after it has ended. */
export const lastAskAiTurn = (): AskAiTurn | null => last;

export function beginAskAiTurn(
  turn: Pick<AskAiTurn, 'scope' | 'conversationId' | 'chatPlace' | 'lacksHistory'>,
): AskAiTurn {
  last = {
    ...turn,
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

/** Sends a form or an action, to which the server writes an answer of its own. */
export async function sendBesideAskAiTurn<Answer>(send: () => Promise<Answer>): Promise<Answer> {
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

/** The same person still waits in the same conversation for its answer. */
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

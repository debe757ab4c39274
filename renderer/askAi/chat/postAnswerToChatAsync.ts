/*
 * Has the server post an answer into its chat, then tells the user how it went. The server is
 * given only the room and the turn, not the text; the thread flag merely chooses the success
 * message. A refusal comes back as an outcome with a code, which is mapped to a message.
 */
import { selectSessionId } from '../../auth/authSelectors';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast, type ToastKind } from '../../foundation/utils/showToast';
import { postAskAiAnswer } from '../service/chatOperations';
import { askAiActions } from '../state/askAiSlice';

interface AnswerForChat {
  turnId: string;
  roomId: number;
  inThread: boolean;
}

const FAILED = ['ask_ai_post_answer_failed', 'error'] as const;
/**
 * Several codes share a message where the user need not tell them apart. A code not listed here
 * gets the general failure text.
 */
const refusals = new Map<string, readonly [text: string, kind: ToastKind]>([
  ['feature_disabled', ['ask_ai_post_answer_feature_off', 'error']],
  ['forbidden', ['ask_ai_post_answer_forbidden', 'error']],
  ['im_not_allowed', ['ask_ai_post_answer_forbidden', 'error']],
  ['information_barrier', ['ask_ai_post_answer_forbidden', 'error']],
  ['answer_not_found', ['ask_ai_post_answer_not_found', 'error']],
  ['thread_root_not_found', ['ask_ai_post_answer_not_found', 'error']],
  ['rate_limited', ['ask_ai_post_answer_rate_limited', 'info']],
]);

/** Posts an answer in the room or thread that it is about. */
export const postAnswerToChatAsync =
  ({ turnId, roomId, inThread }: AnswerForChat): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const token = selectSessionId(getState());
    if (!token) return;
    const stillSignedIn = whileSignedIn(getState);
    const outcome = await postAskAiAnswer(token, roomId, turnId);
    // If the session ended during the request, the result is dropped without a message, even if
    // the answer was posted.
    if (!stillSignedIn()) return;
    if (outcome.kind === 'error') {
      log.warn('[askAiDock/post]', 'post answer refused', outcome.code);
      showToast(...(refusals.get(outcome.code) ?? FAILED));
      return;
    }
    // Recorded only after the server has accepted, so a refused answer can be posted again.
    dispatch(askAiActions.askAiAnswerPosted({ turnId }));
    showToast(inThread ? 'ask_ai_posted_to_thread' : 'ask_ai_posted_to_conversation', 'success');
  };

/*
 * Sends requests for time off and thanks to colleagues, and opens a chat with a person. Both kinds
 * of request go through one function, which returns success or failure as a value, so the calling
 * dialog needs no error handling of its own. The dialog also supplies the key of a request, and
 * each repeat sends that same key.
 */
import { lateBound } from '../../foundation/lateBound';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import { showToast } from '../../foundation/utils/showToast';
import { toAppRequestError } from '../../server/appRequest';
import { outcomeOfChange } from '../../server/lostResponses/outcomeOfChange';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import { homeService } from '../homeService';
import { loadHomePartAsync } from '../loadHomePart';
import type { ActionTools, SubmitResult, TodayActions } from './todayActions';

/** Actions for time off and for thanking colleagues. Errors are shown in their dialogs. */
export function peopleActions({
  dispatch,
  getState,
}: ActionTools): Pick<TodayActions, 'onRequestLeave' | 'onRecognize' | 'onMessage'> {
  const token = () => getState().auth.sessionId;

  async function send(ask: () => Promise<unknown>, done: string): Promise<SubmitResult> {
    const isHere = whileSignedIn(getState);
    try {
      await repeatUntilKnown({ tag: '[home/people]', send: ask });
    } catch (failure) {
      // After a lost response nobody knows whether the request was saved. `isUnsure` lets the
      // dialog tell this case from a clear refusal.
      return { ok: false, error: toAppRequestError(failure).message, isUnsure: outcomeOfChange(failure) === 'unknown' };
    }
    // If the session has ended during the wait, the toast and the reload are left out, but the
    // result is still a success.
    if (isHere()) {
      // The result is shown in a toast, so that nothing else on the page moves.
      showToast(done, 'success');
      void dispatch(loadHomePartAsync('you'));
    }
    return { ok: true };
  }

  return {
    onRequestLeave: (request, key) => send(() => homeService.requestLeave(token(), request, key), 'home_leave_sent'),
    onRecognize: (recipientId, text, key) =>
      send(() => homeService.recognize(token(), recipientId, text, key), 'home_recognize_sent'),
    // The chat actions are looked up at the click and not when this module loads.
    onMessage: (userId) => void dispatch(lateBound.getChatsActions().openChat(userId, false)),
  };
}

import { log } from '../../../foundation/log/log';
import { whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { showToast } from '../../../foundation/utils/showToast';
import { toServerRefusal } from '../../../server/chatAdapters/failures';
import type { Token } from '../../../server/chatService/serviceAnswers';
import { repeatUntilKnown } from '../../../server/lostResponses/sendUntilKnown';
import { savedActions } from './savedSlice';

interface Operation<Result> {
  tag: string;
  /**
   * Key of the changed message or reminder. While the request is running, further changes to the same one are ignored.
   */
  busy?: string;
  /** Sends the request. It must be safe to repeat, because it is sent again if the response was lost. */
  ask: (token: Token) => Promise<Result>;
  isDeletion?: boolean;
  onDone: (result: Result | undefined) => void;
  /** Called when the request has failed. If missing, the error is shown to the user. */
  onFailed?: (failure: unknown) => void;
}

export function showRefusalToast(failure: unknown): void {
  showToast(toServerRefusal(failure).message ?? 'something_went_wrong', 'error');
}

/** Changes saved messages or reminders on the server. Resolves to true when the server has made the change. */
export const runSavedOperation =
  <Result>({
    tag,
    busy,
    ask,
    isDeletion,
    onDone,
    onFailed = showRefusalToast,
  }: Operation<Result>): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (busy && getState().saved.busy.includes(busy)) return false;
    const stillSignedIn = whileSignedIn(getState);
    if (busy) dispatch(savedActions.busyStarted(busy));
    let isDone = false;
    try {
      const result = await repeatUntilKnown({ tag, isDeletion, send: () => ask(getState().auth.sessionId) });
      isDone = stillSignedIn();
      if (isDone) onDone(result);
    } catch (failure) {
      log.warn(tag, failure);
      if (stillSignedIn()) onFailed(failure);
    }
    if (busy && stillSignedIn()) dispatch(savedActions.busyFinished(busy));
    return isDone;
  };

import { log } from '../../../foundation/log/log';
import { whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { showToast } from '../../../foundation/utils/showToast';
import { toServerRefusal } from '../../../server/chatAdapters/failures';
import type { Token } from '../../../server/chatService/serviceAnswers';
import { repeatUntilKnown } from '../../../server/lostAnswers/sendUntilKnown';
import { savedActions } from './savedSlice';

interface Operation<Answer> {
  tag: string;
  /** Identifies the changed entry. A second operation on it is ignored meanwhile. */
  busy?: string;
  /** Must be safe to repeat, because it is called again after a lost response. */
  ask: (token: Token) => Promise<Answer>;
  isDeletion?: boolean;
  onDone: (answer: Answer | undefined) => void;
  /** Called instead of showing the error in a toast. */
  onFailed?: (failure: unknown) => void;
}

export function tellRefusal(failure: unknown): void {
  showToast(toServerRefusal(failure).message ?? 'something_went_wrong', 'error');
}

/** Changes saved messages or reminders on the server. Resolves to true when that has succeeded. */
export const runSavedOperation =
  <Answer>({
    tag,
    busy,
    ask,
    isDeletion,
    onDone,
    onFailed = tellRefusal,
  }: Operation<Answer>): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (busy && getState().saved.busy.includes(busy)) return false;
    const stillSignedIn = whileSignedIn(getState);
    if (busy) dispatch(savedActions.busyStarted(busy));
    let isDone = false;
    try {
      const answer = await repeatUntilKnown({ tag, isDeletion, send: () => ask(getState().auth.sessionId) });
      isDone = stillSignedIn();
      if (isDone) onDone(answer);
    } catch (failure) {
      log.warn(tag, failure);
      if (stillSignedIn()) onFailed(failure);
    }
    if (busy && stillSignedIn()) dispatch(savedActions.busyFinished(busy));
    return isDone;
  };

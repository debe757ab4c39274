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
  /** What the operation runs on: a second one does nothing meanwhile. */
  busy?: string;
  /** May be asked twice: after a lost answer it is. */
  ask: (token: Token) => Promise<Answer>;
  isDeletion?: boolean;
  onDone: (answer: Answer | undefined) => void;
  /** In place of the toast. */
  onFailed?: (failure: unknown) => void;
}

export function tellRefusal(failure: unknown): void {
  showToast(toServerRefusal(failure).message ?? 'something_went_wrong', 'error');
}

/** Asks the server for a change to what the person has kept. Resolves to whether it agreed. */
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

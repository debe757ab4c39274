import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { type ConfirmKind, confirmAnswered, confirmAsked } from '../composerSlice';

type Answer = (isAgreed: boolean) => void;

/** Functions that receive the user's answers, keyed by the token of the question. */
const waiting = new Map<number, Answer>();
let lastToken = 0;

function settle(token: number, isAgreed: boolean): void {
  const answer = waiting.get(token);
  waiting.delete(token);
  answer?.(isAgreed);
}

/** Asks the user to confirm something. If another question is still open, that one is closed and counts as refused. */
export const askComposerConfirm =
  (kind: ConfirmKind, count?: number, name?: string): AppThunk<Promise<boolean>> =>
  (dispatch, getState) => {
    const { confirm: open } = getState().composer;
    if (open) settle(open.token, false);
    lastToken += 1;
    const token = lastToken;
    const answered = new Promise<boolean>((resolve) => {
      waiting.set(token, resolve);
    });
    dispatch(confirmAsked({ token, kind, ...(count !== undefined && { count }), ...(name !== undefined && { name }) }));
    return answered;
  };

export const answerComposerConfirm =
  (isAgreed: boolean): AppThunk =>
  (dispatch, getState) => {
    const { confirm: open } = getState().composer;
    if (!open) return;
    dispatch(confirmAnswered(open.token));
    settle(open.token, isAgreed);
  };

export function rejectAllComposerConfirms(): void {
  for (const token of waiting.keys()) settle(token, false);
}
atSessionEnd(rejectAllComposerConfirms);

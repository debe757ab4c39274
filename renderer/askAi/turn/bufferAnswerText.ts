import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { askAiActions } from '../state/askAiSlice';
import { type AskAiTurn, currentAskAiTurn, isLiveAskAiTurn } from './askAiTurn';

/** Milliseconds after which new text is shown even without an animation frame. A hidden window has no frames. */
const LONGEST_WAIT_MS = 100;

/**
 * Text of the answer that is not displayed yet. Even if many small parts arrive, the answer is rendered only once for
 * each animation frame.
 */
let gathered: { turn: AskAiTurn; text: string } | null = null;
let stopWaiting = () => {};

function forget(): void {
  stopWaiting();
  gathered = null;
}

atSessionEnd(forget);

function onNextFrame(run: () => void): () => void {
  const frame = requestAnimationFrame(run);
  const timer = setTimeout(run, LONGEST_WAIT_MS);
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}

/**
 * Displays the text that is still waiting for the next animation frame. Must be called before anything else changes or
 * ends the answer.
 */
export const flushBufferedText = (): AppThunk => (dispatch, getState) => {
  const words = gathered;
  forget();
  if (words && isLiveAskAiTurn(getState(), words.turn)) dispatch(askAiActions.askAiDeltaReceived({ text: words.text }));
};

export const bufferAnswerText =
  (text: string): AppThunk =>
  (dispatch) => {
    const turn = currentAskAiTurn();
    if (!turn || !text) return;
    if (gathered?.turn === turn) {
      gathered.text += text;
      return;
    }
    forget();
    gathered = { turn, text };
    stopWaiting = onNextFrame(() => dispatch(flushBufferedText()));
  };

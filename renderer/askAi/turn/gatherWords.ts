import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { askAiActions } from '../state/askAiSlice';
import { type AskAiTurn, currentAskAiTurn, isLiveAskAiTurn } from './askAiTurn';

/** A hidden window draws no frames, and its answer grows all the same. */
const LONGEST_WAIT_MS = 100;

/** The words that came since the last frame: an answer is drawn once a frame, however small its pieces are. */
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

/** Puts the gathered words into their answer now. Whatever ends or changes the answer does this first. */
export const showGatheredWords = (): AppThunk => (dispatch, getState) => {
  const words = gathered;
  forget();
  if (words && isLiveAskAiTurn(getState(), words.turn)) dispatch(askAiActions.askAiDeltaReceived({ text: words.text }));
};

export const gatherWords =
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
    stopWaiting = onNextFrame(() => dispatch(showGatheredWords()));
  };

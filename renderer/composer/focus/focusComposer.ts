import { placeCaretAtEnd } from '../input/caret';

/** Time that the composer needs to show a changed draft. */
const DRAWN_MS = 100;

const focusNow = () => {
  const composer = document.getElementById('editableDiv');
  if (composer) placeCaretAtEnd(composer);
};

export function focusComposer({ afterDraft = false } = {}): void {
  if (afterDraft) setTimeout(focusNow, DRAWN_MS);
  else focusNow();
}

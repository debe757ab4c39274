/*
 * Follows the document's selection and keeps the part of an answer that the user has selected as a
 * quote. Each change of the selection or released key is read by readQuote, which adds the key of
 * the message and the position in the answer's text. The quote is dropped on Escape, through
 * clear, when a reading finds no passage, and when the conversation or the enabled flag changes.
 */
import { type RefObject, useCallback, useEffect, useEffectEvent, useState } from 'react';
import { isDialogOpen } from '../../foundation/dialogs/useIsTopDialog';
import type { AskAiQuote } from '../state/askAiState';
import { askAboutSelectionRange } from './askAboutSelectionRange';

/**
 * Positions count characters from the start of the answer. If "big" is selected in "In the big
 * tent", the text before it has 7 characters, so start is 7 and end is 10.
 */
function readQuote(container: HTMLElement | null): AskAiQuote | null {
  if (isDialogOpen()) return null;
  const passage = askAboutSelectionRange(container, document.getSelection());
  const sourceKey = passage?.answer.closest<HTMLElement>('[data-askai-message-key]')?.dataset.askaiMessageKey;
  if (!passage?.text || !sourceKey) return null;
  const { text, answer, range } = passage;
  const before = document.createRange();
  before.setStart(answer, 0);
  before.setEnd(range.startContainer, range.startOffset);
  const start = before.toString().length;
  // Unlike text, this is not trimmed and comes from the range, as does the text before it. The
  // length therefore fits start, and end marks the real end of the range.
  const sourceText = range.toString();
  return { text, sourceKey, start, end: start + sourceText.length, sourceText };
}

/**
 * The message and the two positions identify a quote. Two nulls are also equal, because both sides
 * are then undefined.
 */
const isSameQuote = (one: AskAiQuote | null, other: AskAiQuote | null) =>
  one?.sourceKey === other?.sourceKey && one?.start === other?.start && one?.end === other?.end;

/** Returns the selected part of an answer, so that the user can ask about it. */
export function useAskAboutSelection(
  container: RefObject<HTMLElement | null>,
  enabled: boolean,
  conversationId: string | null,
  onFound: () => void,
): { text: string; quote: AskAiQuote | null; clear: () => void } {
  const [quote, setQuote] = useState<AskAiQuote | null>(null);
  // Lets the listeners call the latest onFound without being registered again whenever the caller
  // passes a new function.
  const tellFound = useEffectEvent(onFound);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another conversation resets the selection
  useEffect(() => {
    setQuote(null);
    if (!enabled) return;
    const read = () => {
      // A click on the button that asks about the selection may clear the selection. The selected text is still needed
      // for the question, so it is kept.
      if (document.activeElement?.closest('[data-askai-ask-selection]')) return;
      const found = readQuote(container.current);
      // Keeping the known object for the same passage avoids a new render on each key or selection
      // event. onFound is still called each time a passage is found.
      setQuote((known) => (isSameQuote(known, found) ? known : found));
      if (found) tellFound();
    };
    const onKeyDown = ({ key }: KeyboardEvent) => {
      if (key !== 'Escape') return;
      setQuote(null);
      const selection = document.getSelection();
      // If the selection stayed, the keyup after this keydown would read the same quote again. A
      // selection that begins outside an answer is left alone.
      if (selection?.anchorNode?.parentElement?.closest('[data-askai-answer]')) selection.removeAllRanges();
    };
    document.addEventListener('selectionchange', read);
    document.addEventListener('keyup', read);
    document.addEventListener('keydown', onKeyDown);
    return () => {
      document.removeEventListener('selectionchange', read);
      document.removeEventListener('keyup', read);
      document.removeEventListener('keydown', onKeyDown);
    };
  }, [enabled, conversationId, container]);

  const clear = useCallback(() => {
    setQuote(null);
    document.getSelection()?.removeAllRanges();
  }, []);
  return { text: quote?.text ?? '', quote, clear };
}

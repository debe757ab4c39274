import { escapeHtmlText } from '../../foundation/messageText/editorHtml';
import { attempt } from './attempt';
import { getCaretIndex, pasteCaretAt, setCaretIndex } from './caret';
import { PILL, selectNode } from './caretInPill';
import { plainPillHtml } from './touchedPills';

function replacePill(pill: Element, html: string): void {
  selectNode(pill);
  pasteCaretAt('html', html);
}

const isBroken = (pill: Element) => pill.textContent !== pill.getAttribute('data-label');

/**
 * Call this after an undo or redo. Undoing a change inside a mention takes two steps, and the first one leaves a broken
 * mention. So this function does the second step too.
 */
export function finishHistoryStep(input: HTMLElement, inputType: string): void {
  const pill = [...input.querySelectorAll(PILL)].find(isBroken);
  if (pill) document.execCommand?.(inputType === 'historyUndo' ? 'undo' : 'redo');
}

/**
 * Repairs a mention after typing. Text that was typed directly before or after the name is moved out of the mention. If
 * the name itself was changed, the mention becomes plain text.
 */
export function handleCurrentNodeWhenMention(input: HTMLElement, element: Element | null): void {
  attempt('handleCurrentNodeWhenMention', () => {
    const pill = element?.closest(PILL);
    if (!pill || !input.contains(pill) || !isBroken(pill)) return;
    const label = pill.getAttribute('data-label') ?? '';
    const text = pill.textContent ?? '';

    const whole = pill.cloneNode() as Element;
    whole.textContent = label;
    if (label && text.startsWith(label)) {
      replacePill(pill, whole.outerHTML + escapeHtmlText(text.slice(label.length)));
    } else if (label && text.endsWith(label)) {
      const caret = getCaretIndex(input);
      replacePill(pill, escapeHtmlText(text.slice(0, -label.length)) + whole.outerHTML);
      setCaretIndex(input, caret);
    } else {
      const caret = getCaretIndex(input);
      const { focusNode, focusOffset } = getSelection() as Selection;
      replacePill(pill, plainPillHtml(text));
      if (input.contains(focusNode)) getSelection()?.collapse(focusNode, focusOffset);
      else setCaretIndex(input, caret, focusOffset === 0);
    }
  });
}

/** Call this after a change of the text, which may have removed parts of several mentions. */
export function repairAllMentions(input: HTMLElement): void {
  for (const pill of input.querySelectorAll(PILL)) handleCurrentNodeWhenMention(input, pill);
}

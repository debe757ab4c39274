import { escapeHtmlText } from '../../foundation/messageText/editorHtml';
import { attempt } from './attempt';
import { getCaretIndex, pasteCaretAt, setCaretIndex } from './caret';
import { PILL, selectNode } from './caretInPill';

function replacePill(pill: Element, html: string): void {
  selectNode(pill);
  pasteCaretAt('html', html);
}

const isBroken = (pill: Element) => pill.textContent !== pill.getAttribute('data-label');

/** A repair and what it was needed for are one step to the person: they are undone, and done again, together. */
export function finishHistoryStep(input: HTMLElement, inputType: string): void {
  const pill = [...input.querySelectorAll(PILL)].find(isBroken);
  if (pill) document.execCommand?.(inputType === 'historyUndo' ? 'undo' : 'redo');
}

/**
 * Keeps mentions whole: the engine writes into a mention what is typed right beside it. That text moves out; a mention
 * whose own name was changed becomes plain text, and mentions nobody.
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
      // Bare text would take the place of the mention's text only, and stay inside it.
      replacePill(pill, `<span>${escapeHtmlText(text)}</span>`);
      setCaretIndex(input, caret);
    }
  });
}

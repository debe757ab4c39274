import { escapeHtmlText } from '../../foundation/messageText/editorHtml';
import { attempt } from './attempt';
import { getCaretIndex, pasteCaretAt, setCaretIndex } from './caret';
import { PILL, selectNode } from './caretInPill';
import type { EditableField } from './EditableField';
import { restoreEmptyLine } from './emptyLine';
import { plainPillHtml } from './touchedPills';

function replacePill(pill: Element, html: string): void {
  selectNode(pill);
  pasteCaretAt('html', html);
}

const isBroken = (pill: Element) => pill.textContent !== pill.getAttribute('data-label');

/**
 * Call this after an undo or redo. Some changes have several steps in Chromium's history: a change inside a mention, and
 * a drag. This function does the steps that are missing.
 */
export function finishHistoryStep({ element, drags }: EditableField, inputType: string): void {
  const isHalfDone = () => [...element.querySelectorAll(PILL)].some(isBroken) || drags.isHalfDone(inputType);
  // Dragging a part of a name has three steps.
  for (let missing = 2; missing > 0 && isHalfDone(); missing -= 1) {
    restoreEmptyLine(element);
    document.execCommand?.(inputType === 'historyUndo' ? 'undo' : 'redo');
  }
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

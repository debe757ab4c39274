import type { MouseEvent } from 'react';
import { endSelection } from '../../foundation/inputGuard/writing';

const MESSAGE = '[contenteditable="true"]';
const QUESTION = 'textarea';

/**
 * For the box around a text and its buttons, where the user writes messages or questions to Ask AI. A click on the
 * empty space of the box focuses the text. Otherwise, what the user types next is ignored if they have written in
 * another text before, such as a thread.
 */
export const focusTextOnClick = {
  onMouseDown(event: MouseEvent) {
    const { target, currentTarget } = event;
    // Popups of the box are elsewhere in the document, but React reports their clicks too.
    if (!(target instanceof HTMLDivElement) || !currentTarget.contains(target)) return;
    // Words in the box, for example in a quote, can be selected.
    const hasWords = [...target.childNodes].some(({ nodeType }) => nodeType === Node.TEXT_NODE);
    if (hasWords || target.closest(`button, a, ${MESSAGE}, ${QUESTION}`)) return;
    event.preventDefault();
    const text = currentTarget.querySelector<HTMLElement>(MESSAGE) ?? currentTarget.querySelector(QUESTION);
    if (!text) return;
    text.focus();
    // Users also click beside selected words to end the selection.
    endSelection(text);
  },
};

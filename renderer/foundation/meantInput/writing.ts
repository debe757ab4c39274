import { focusAtCaret } from './keptCaret';
import { endLeftCaret, hasLeftCaret } from './leftCaret';
import { awaitView, awayFields, noteLead, noteWords, textMeant } from './textMeant';
import { comingViews } from './viewChanges';

const NO_TEXT = ['button', 'checkbox', 'color', 'file', 'image', 'radio', 'range', 'reset', 'submit'];
const TEXT_FIELD = `textarea, [contenteditable="true"], input:not(${NO_TEXT.map((type) => `[type="${type}"]`).join()})`;

/** Where a dialog has the focus and letters mean nothing. */
const WORDLESS = '[aria-modal="true"], [aria-modal="true"] :is(button, [type="checkbox"])';

export const isTextField = (element: Element | null): boolean => element?.matches(TEXT_FIELD) === true;

/** `draft` names what is written there: a field may be drawn anew for the same, or go on to show another. */
interface Field {
  element: Element | null;
  draft: string | null;
}

/** Where somebody is in the middle of writing: from a letter on until they do anything else. */
let written: Field | null = null;
/** What a dialog that came up meanwhile would have focused. */
let waiting: HTMLElement | null = null;
/** The field that a dialog has taken the focus from, until somebody turns to the dialog. */
let covered: Field | null = null;

const toField = (element: Element): Field => ({ element, draft: element.getAttribute('data-draft') });

function isWrittenIn(element: Element): boolean {
  const { element: field, draft } = toField(element);
  return draft === null ? field === written?.element : draft === written?.draft;
}

/** The field itself, or the one that was drawn anew since for the same draft. */
export function presentField(field: HTMLElement): HTMLElement {
  const { draft } = field.dataset;
  const successor = draft && !field.isConnected ? `[data-draft="${CSS.escape(draft)}"]` : null;
  return (successor && document.querySelector<HTMLElement>(successor)) || field;
}

/** Whether the keys are waiting for this very field. */
export const awaitsKeys = (element: Element): boolean => written !== null && isWrittenIn(element);

/** Somebody is in the middle of writing here, and should keep before them what they write in. */
export const isWriting = (): boolean => written !== null && document.hasFocus();

let letters = 0;

/** Tells later whether the person has written nothing since: a late answer must not come between. */
export function whileNotWriting(): () => boolean {
  const before = letters;
  return () => letters === before;
}

/** For a view that goes by itself: what takes its place has no keys before a click, Tab or Escape. */
export function takeKeysAway(): void {
  written = { element: null, draft: null };
  // A move of the caret or a paste gives the keys back, but says nothing of whom the next words are for.
  void awaitView(new Promise(() => {}));
}

/** Whether code may place the caret there, which would bring the focus along. */
export const mayTakeFocus = (element: Element): boolean => !written || isWrittenIn(element);

/** The person has done something else, and may be led anywhere by it. */
export function endWriting(): void {
  written = null;
  waiting = null;
  covered = null;
}

/** What moves the focus without asking for it here is the person, or a program that reads the screen to them. */
export function noteFocus(target: EventTarget | null): void {
  if (written && target instanceof Element && !isWrittenIn(target)) endWriting();
  else if (!written) waiting = null;
  if (isTextField(target as Element)) covered = null;
}

/** A letter, or what corrects one; also while an input method composes it. */
export const isText = (event: KeyboardEvent): boolean => {
  const { key, altKey, ctrlKey, metaKey, shiftKey } = event;
  const isCommand = (altKey || ctrlKey || metaKey) && !event.getModifierState('AltGraph');
  if (isCommand) return false;
  if (event.isComposing) return true;
  return (
    key.length === 1 || /^(Backspace|Dead|Delete|Process|Unidentified)$/.test(key) || (key === 'Enter' && shiftKey)
  );
};

export const isPaste = ({ key, altKey, ctrlKey, metaKey }: KeyboardEvent): boolean =>
  (ctrlKey || metaKey) && !altKey && key.toLowerCase() === 'v';

/** The text that a dialog has come up over: somebody goes on there after an Enter, or a move of the caret. */
function textBelow(dialog: Element): HTMLElement | null {
  if (!covered || !dialog.matches(WORDLESS)) return null;
  const field = presentField(covered.element as HTMLElement);
  return field.isConnected && toField(field).draft === covered.draft ? field : null;
}

/** A letter or space where it means nothing is for the text below, or beside. Leads the keys there, and tells whether. */
export function goOnWriting(isSpace = false): boolean {
  const focused = document.activeElement as HTMLElement | null;
  if (!focused || isTextField(focused)) return false;
  const below = isSpace ? null : textBelow(focused);
  const meant = below ?? textMeant(focused, isSpace);
  if (meant === 'nobody') {
    // Nothing must reach people for whom it wasn't written, nor may a space among the words press a button.
    takeKeysAway();
    return false;
  }
  if (!meant) return false;
  awayFields.get(meant.dataset.draft ?? '')?.();
  const field = presentField(meant);
  field.focus({ preventScroll: true });
  if (below) waiting = focused;
  if (document.activeElement !== field) return false;
  // What is selected there must not give way to the letter.
  const selection = getSelection();
  if (field instanceof HTMLTextAreaElement) field.selectionStart = field.selectionEnd;
  else if (selection?.focusNode && field.contains(selection.focusNode)) selection.collapseToEnd();
  return true;
}

/** Takes note of a key, and tells whether it was meant for a field that has gone, or for what a dialog covers. */
export function noteKey(event: KeyboardEvent): boolean {
  const { key } = event;
  if (['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock'].includes(key)) return false;
  const isLetter = isText(event);
  const isWord = isLetter || isPaste(event);
  // It is meant for what has been opened, and would only press the same button again.
  const isForComing = comingViews.size > 0 && !isTextField(document.activeElement);
  if (isForComing && (isWord || key === 'Enter')) return true;
  endLeftCaret(key);
  noteLead(key, document.activeElement);
  if (isLetter && document.activeElement === document.body) awayFields.get(written?.draft ?? '')?.();
  // The others would do something there, or delete what nobody looks at.
  const isWritten = isWord && !['Enter', 'Backspace', 'Delete'].includes(key);
  // What had the focus would take a space for itself.
  if (isWritten && goOnWriting(key === ' ') && key === ' ') event.stopImmediatePropagation();
  const focused = document.activeElement;
  const dialog = waiting?.isConnected ? waiting : null;
  if (dialog && (['Tab', 'Escape'].includes(key) || (key === 'Enter' && !isLetter))) {
    endWriting();
    dialog.focus();
    return true;
  }
  if (isLetter || key === 'Enter') {
    if (written && !(focused && isWrittenIn(focused))) {
      (focused as HTMLElement | null)?.blur?.();
      return true;
    }
  }
  if (isWord) noteWords(focused);
  if (['Tab', 'Escape', 'Enter'].includes(key) && !isLetter) endWriting();
  else if (!isLetter) written = null;
  else if (isTextField(focused)) {
    letters += 1;
    written = toField(focused as Element);
  } else if (key === ' ') endWriting();
  return false;
}

/**
 * Lets nothing on the page take the focus from whoever writes, nor hand their keys on when their field has gone: the
 * toolkit's dialogs, a panel that has loaded late, an upload that ends. It is theirs again with a click, Tab or Escape.
 */
export function guardFocus(): void {
  const { focus } = HTMLElement.prototype;
  HTMLElement.prototype.focus = function focusUnlessWriting(this: HTMLElement, options) {
    const dialog = this.closest('[aria-modal="true"]');
    if (mayTakeFocus(this)) {
      const left = document.activeElement;
      // Whoever has opened it by a click means what they do next for that.
      const isCovering = dialog && left && !dialog.contains(left) && isTextField(left) && !hasLeftCaret();
      if (isCovering) covered = toField(left);
      focusAtCaret(this, () => focus.call(this, options));
      return;
    }
    if (dialog) waiting = this;
    // The field shows another draft than the one that was written in it.
    if (this === document.activeElement) this.blur();
  };
}

import { detectPlatform } from '../../../common/accelerators';
import { isWithin } from '../../../common/isWithin';
import { letterOf } from '../controls/letterOf';
import { awaitView, fieldRestorers, intendedTextField, markFieldWritten, recordKeyboardUse } from './intendedTextField';
import { handleKeyAfterClick, hasKeptTextFocus } from './keptTextFocus';
import { focusAtCaret } from './savedCaret';
import { loadingViews } from './viewChanges';

const NO_TEXT = ['button', 'checkbox', 'color', 'file', 'image', 'radio', 'range', 'reset', 'submit'];
export const TEXT_FIELD = `textarea, [contenteditable="true"], input:not(${NO_TEXT.map((type) => `[type="${type}"]`).join()})`;

/** Matches dialogs, and buttons and checkboxes in dialogs. They don't react to letters. */
const WORDLESS = '[aria-modal="true"], [aria-modal="true"] :is(button, [type="checkbox"])';

export const isTextField = (element: Element | null): boolean => element?.matches(TEXT_FIELD) === true;

/**
 * A text field, and its `data-draft`, which identifies the text. The page may recreate the field for the same text, or
 * show another text in the same field.
 */
interface Field {
  element: Element | null;
  draft: string | null;
}

/**
 * The field in which the user is typing. Null after a click, or after a key that types nothing, such as an arrow key.
 * Modifier keys such as Shift don't reset it. After `blockTyping`, `element` is null, and letters do nothing.
 */
let written: Field | null = null;
/** The element that a dialog wanted to focus while the user was typing. Tab, Escape or Enter moves the focus there. */
let waiting: HTMLElement | null = null;
/** The text field from which a dialog has taken the focus. Null once the user does something in the dialog. */
let covered: Field | null = null;

const toField = (element: Element): Field => ({ element, draft: element.getAttribute('data-draft') });

function isWrittenIn(element: Element): boolean {
  const { element: field, draft } = toField(element);
  return draft === null ? field === written?.element : draft === written?.draft;
}

/** Returns the text field. If the page has recreated it for the same draft, returns the new field. */
export function currentFieldOf(field: HTMLElement): HTMLElement {
  const { draft } = field.dataset;
  const successor = draft && !field.isConnected ? `[data-draft="${CSS.escape(draft)}"]` : null;
  return (successor && document.querySelector<HTMLElement>(successor)) || field;
}

/** True when the user is typing in this field, even if the page has recreated it meanwhile. */
export const isUserTypingIn = (element: Element): boolean => written !== null && isWrittenIn(element);

/**
 * True while the user is typing in this window. Also true after `blockTyping`, until they do something other than
 * typing, such as a click. Meanwhile, views that open by themselves must not cover the text.
 */
export const isWriting = (): boolean => written !== null && document.hasFocus();

let letters = 0;
/** The text in which the user has typed last, and when. Null after they have left the window. */
let lastLetter: { draft: string | null; at: number } | null = null;

/**
 * Returns a function that returns true until the user types again. Code that waits for a response can use it to avoid
 * interrupting the user.
 */
export function whileNotWriting(): () => boolean {
  const before = letters;
  return () => letters === before;
}

/**
 * Milliseconds after the last letter in which the user may still be thinking about the rest of the sentence. After the
 * end of a call, its recording runs for another minute. So if the last letter is older, it was typed during the call,
 * and the AI's outline may replace the text.
 */
const THINKING_MS = 60_000;

/** True when the user has just typed in the text with this `data-draft`, and probably wants to continue. */
export const hasJustWrittenIn = (draft: string): boolean =>
  lastLetter?.draft === draft && isWithin(THINKING_MS, lastLetter.at);

/**
 * Call this when a view closes by itself, for example because the user was removed from a channel. Letters then do
 * nothing until a click, Tab or Escape. Otherwise, the rest of the user's message could be sent to another chat.
 */
export function blockTyping(): void {
  written = { element: null, draft: null };
  // An arrow key resets `written`. Letters could then move the focus to a text box before the user clicks. Waiting for
  // a view that never loads prevents this.
  void awaitView(new Promise(() => {}));
}

/**
 * False while the user is typing elsewhere: `focus()` then has no effect on this element. Also check this before you
 * place the caret in the element, because that would move the focus too.
 */
export const isFocusAllowed = (element: Element): boolean => !written || isWrittenIn(element);

/** Called when the user does something other than typing, such as a click. Any element can take the focus again. */
export function endWriting(): void {
  written = null;
  waiting = null;
  covered = null;
}

/**
 * Called when the user leaves the window. This ends the typing. Otherwise, after a click on a notification, the opened
 * view couldn't take the focus.
 */
export function handleWindowBlur(): void {
  endWriting();
  lastLetter = null;
}

/**
 * Called when an element has got the focus. While the user types, `focus()` has no effect, so only the user or their
 * screen reader can have moved the focus to another element. This ends the typing.
 */
export function handleFocusChange(target: EventTarget | null): void {
  if (written && target instanceof Element && !isWrittenIn(target)) endWriting();
  else if (!written) waiting = null;
  if (isTextField(target as Element)) covered = null;
}

/**
 * True for keys that change a text: letters, Backspace, Delete and Shift+Enter. Also true for every key of an input
 * method.
 */
export const isText = (event: KeyboardEvent): boolean => {
  const { key, altKey, ctrlKey, metaKey, shiftKey } = event;
  // On a Mac, many characters are typed with Option, for example "@" in German and "ś" in Polish.
  const isAltCommand = altKey && detectPlatform() !== 'darwin';
  const isCommand = (isAltCommand || ctrlKey || metaKey) && !event.getModifierState('AltGraph');
  if (isCommand) return false;
  if (event.isComposing) return true;
  return (
    key.length === 1 || /^(Backspace|Dead|Delete|Process|Unidentified)$/.test(key) || (key === 'Enter' && shiftKey)
  );
};

export const isPaste = (event: KeyboardEvent): boolean =>
  (event.ctrlKey || event.metaKey) && !event.altKey && letterOf(event) === 'v';

/**
 * Returns the text field from which the dialog has taken the focus. Null if the focused element reacts to letters, or
 * if the field now shows another text.
 */
function textBelow(dialog: Element): HTMLElement | null {
  if (!covered || !dialog.matches(WORDLESS)) return null;
  const field = currentFieldOf(covered.element as HTMLElement);
  return field.isConnected && toField(field).draft === covered.draft ? field : null;
}

/** Puts the caret at the end of the selected text. Otherwise, the next letter would replace this text. */
export function endSelection(field: HTMLElement): void {
  const selection = getSelection();
  if (field instanceof HTMLTextAreaElement) field.selectionStart = field.selectionEnd;
  else if (selection?.focusNode && field.contains(selection.focusNode)) selection.collapseToEnd();
}

/**
 * Called when the user types while no text field has the focus. Moves the focus to the text that they probably mean,
 * and returns true if that has worked. `isSpace` is true for a space that may be meant for the focused button.
 */
export function focusIntendedText(isSpace = false): boolean {
  const focused = document.activeElement as HTMLElement | null;
  if (!focused || isTextField(focused)) return false;
  const below = isSpace ? null : textBelow(focused);
  const meant = below ?? intendedTextField(focused, isSpace);
  if (meant === 'nobody') {
    // The key may be meant for either of two texts, so it is ignored. The next keys are ignored too, because a space
    // among them would press the focused button.
    blockTyping();
    return false;
  }
  if (!meant) return false;
  fieldRestorers.get(meant.dataset.draft ?? '')?.();
  const field = currentFieldOf(meant);
  field.focus({ preventScroll: true });
  if (below) waiting = focused;
  if (document.activeElement !== field) return false;
  endSelection(field);
  return true;
}

/**
 * Called for each key. Moves the focus to the text or dialog for which the key is meant. Returns true when the key must
 * be ignored, for example because the text field was removed while the user was typing.
 */
export function redirectKey(event: KeyboardEvent): boolean {
  const { key } = event;
  if (['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock'].includes(key)) return false;
  const isLetter = isText(event);
  const isWord = isLetter || isPaste(event);
  // Letters, Space and Enter are ignored while a view is loading. Otherwise, Space or Enter would again press the
  // button that has opened the view.
  const isForComing = loadingViews.size > 0 && !isTextField(document.activeElement);
  if (isForComing && (isWord || key === 'Enter')) return true;
  handleKeyAfterClick(key);
  recordKeyboardUse(key, document.activeElement);
  if (isLetter && document.activeElement === document.body) fieldRestorers.get(written?.draft ?? '')?.();
  // Letters move the focus to the text that the user probably means. Enter, Backspace and Delete don't, because they
  // would change a text that the user isn't looking at.
  const isWritten = isWord && !['Enter', 'Backspace', 'Delete'].includes(key);
  // The focus has moved to the text, where the space is typed. The element that had the focus before must not react to
  // the space.
  if (isWritten && focusIntendedText(key === ' ') && key === ' ') event.stopImmediatePropagation();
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
  if (isWord) markFieldWritten(focused);
  if (['Tab', 'Escape', 'Enter'].includes(key) && !isLetter) endWriting();
  else if (!isLetter) written = null;
  else if (isTextField(focused)) {
    letters += 1;
    written = toField(focused as Element);
    lastLetter = { draft: written.draft, at: Date.now() };
  } else if (key === ' ') endWriting();
  return false;
}

/**
 * Replaces `focus()` for the whole page: while the user is typing, it has no effect on other elements. Otherwise, a
 * panel that loads late would get the second half of their sentence. To find out whether a call will have an effect,
 * check `isFocusAllowed` first.
 */
export function guardFocus(): void {
  const { focus } = HTMLElement.prototype;
  HTMLElement.prototype.focus = function focusUnlessWriting(this: HTMLElement, options) {
    const dialog = this.closest('[aria-modal="true"]');
    if (isFocusAllowed(this)) {
      const left = document.activeElement;
      // If the user has opened the dialog with a click, the next letters are meant for the dialog.
      const isCovering = dialog && left && !dialog.contains(left) && isTextField(left) && !hasKeptTextFocus();
      if (isCovering) covered = toField(left);
      focusAtCaret(this, () => focus.call(this, options));
      return;
    }
    if (dialog) waiting = this;
    // The focused field now shows another text, for example that of another chat. The rest of the user's sentence
    // doesn't belong there.
    if (this === document.activeElement) this.blur();
  };
}

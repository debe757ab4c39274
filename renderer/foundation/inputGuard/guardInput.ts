/**
 * Views can change while the user is typing or clicking: a dialog opens, a chat moves up, a button changes from "Start"
 * to "Stop". The code in this folder makes sure that keys and clicks still do what the user meant. For example, when a
 * panel finishes loading in the middle of a sentence, the rest of the sentence doesn't end up in the panel.
 *
 * For this, `focus()` is replaced for the whole page (`guardFocus` in writing.ts). While the user is typing, `focus()`
 * has no effect on other elements, because the next letters would go there. It throws no error and logs nothing. To
 * find out whether a call was refused, log `isFocusAllowed(element)` right before the call: false means that it was.
 *
 * ARCHITECTURE.md has the rules, in the section "Keyboard focus".
 */
import { letterOf } from '../controls/letterOf';
import { forgetLostFocus, stayInDialog, watchDisabledControls } from './disabledControl';
import { focusScrolledArea } from './focusScrolledArea';
import { messageForEnter, recordLastField } from './intendedTextField';
import { forgetLastKey, isStaleKey } from './isStaleKey';
import { isStalePress, recordChoice, recordGoneControl } from './isStalePress';
import { focusClickedButton, startKeptTextFocus } from './keptTextFocus';
import { canReorderRows, forgetMoves, openIntendedRow } from './movedRows';
import { lastPress, recordPointer, recordPress, recordUserAction } from './pointerActivity';
import { refocusAfterVideoClick } from './refocusAfterVideoClick';
import { refuseUnhandledDrop } from './refuseUnhandledDrop';
import { saveCaret } from './savedCaret';
import { redirectUndo } from './undoInField';
import { recordViewChange } from './viewChanges';
import {
  endWriting,
  guardFocus,
  handleFocusChange,
  handleWindowBlur,
  isTextField,
  isUserTypingIn,
  redirectKey,
} from './writing';

function swallow(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/**
 * Prevents Ctrl+A and Cmd+A from selecting the text of the whole window. Lists can still use the shortcut, because they
 * receive the key first.
 */
function selectNothing(event: KeyboardEvent): void {
  const { ctrlKey, metaKey, altKey, shiftKey, target } = event;
  const isSelectAll = (ctrlKey || metaKey) && !altKey && !shiftKey && letterOf(event) === 'a';
  // Date and time fields have no text that could be selected.
  const hasText = isTextField(target as Element) && !/^(date|time)/.test((target as HTMLInputElement).type);
  if (isSelectAll && !hasText) event.preventDefault();
}

/**
 * True for a space that the user types in a date or time field, for example in "01/07/2027 02:30". It must be ignored,
 * because it would open the browser's picker, and the rest would be lost.
 */
function isTypedSpace({ key, target }: KeyboardEvent): boolean {
  return key === ' ' && /^(date|time)/.test((target as HTMLInputElement).type) && isUserTypingIn(target as Element);
}

/** Prevents the mouse wheel from changing the number in a focused field. It scrolls the page instead. */
function preventNumberChange({ target }: WheelEvent): void {
  if (!(target instanceof HTMLInputElement && target.type === 'number') || target.readOnly) return;
  target.readOnly = true;
  setTimeout(() => {
    target.readOnly = false;
  });
}

/**
 * Enter after a click near a half-written message sends this message, for example after the user has clicked another
 * message or closed a popup. Otherwise, it would press what they have clicked again.
 */
function redirectEnter(event: KeyboardEvent): boolean {
  const { key, repeat, altKey, ctrlKey, metaKey, shiftKey } = event;
  const { activeElement: focused } = document;
  const isPlain = key === 'Enter' && !(repeat || altKey || ctrlKey || metaKey || shiftKey);
  const message = isPlain && focused && !isTextField(focused) ? messageForEnter(focused) : null;
  message?.focus({ preventScroll: true });
  if (!message || document.activeElement !== message) return false;
  // The browser has already chosen the target of the original event. The new event isn't a second Enter.
  forgetLastKey();
  message.dispatchEvent(new KeyboardEvent('keydown', event));
  return true;
}

/**
 * Installs all rules of this folder for the whole page. Must be called before any other code adds listeners, which
 * would otherwise receive the ignored keys and clicks too.
 */
export function guardInput(): void {
  guardFocus();
  watchDisabledControls();
  const listen = <Type extends keyof WindowEventMap>(type: Type, handle: (event: WindowEventMap[Type]) => void) =>
    window.addEventListener(type, handle, true);

  listen('keydown', (event) => {
    if (isTypedSpace(event) || isStaleKey(event) || redirectEnter(event) || redirectKey(event)) swallow(event);
    else stayInDialog(event);
  });
  listen('beforeinput', (event) => redirectUndo(event) && swallow(event));
  listen('focusin', (event) => {
    recordViewChange();
    handleFocusChange(event.target);
    recordLastField(event);
    forgetLostFocus();
  });
  listen('focusout', ({ target }) => saveCaret(target));
  listen('pointerdown', (event) => {
    // In Firefox, the selection is already elsewhere when the text loses the focus.
    saveCaret(document.activeElement);
    recordPress(event);
    forgetLostFocus();
    forgetLastKey();
    endWriting();
  });
  listen('mousedown', (event) => {
    if (startKeptTextFocus(event)) event.preventDefault();
    focusScrolledArea(event);
    // Leaves out the second click of a double click. It would end the wait for a view that the first click has opened,
    // and letters could go to another text box.
    if (event.detail < 2) recordLastField(event);
  });
  listen('click', () => setTimeout(focusClickedButton));
  for (const type of ['pointermove', 'dragover'] as const) listen(type, recordPointer);
  const act = (target: EventTarget | null | undefined) =>
    target instanceof Element && canReorderRows(target) && recordUserAction();
  // Uses `pointerup`, because `click` comes too late after a drag: the row would jump back for a moment.
  listen('pointerup', () => act(lastPress()?.target));
  // A button that is pressed with the keyboard causes a click, but no pointer event, so clicks must be handled too.
  listen('click', ({ target, detail }) => detail === 0 && act(target));
  listen('drop', () => {
    endWriting();
    recordUserAction();
  });
  listen('wheel', forgetMoves);
  listen('wheel', preventNumberChange);
  listen('blur', ({ target }) => target === window && handleWindowBlur());
  listen('pointerover', recordGoneControl);
  listen('change', recordChoice);
  for (const type of ['mousedown', 'click', 'dblclick'] as const) {
    listen(type, (event) => isStalePress(event) && swallow(event));
  }
  listen('click', (event) => openIntendedRow(event) && swallow(event));
  for (const type of ['dragover', 'drop'] as const) window.addEventListener(type, refuseUnhandledDrop);
  window.addEventListener('keydown', selectNothing);
  refocusAfterVideoClick();
}

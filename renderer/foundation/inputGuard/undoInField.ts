import { clearUndoHistory } from '../utils/clearUndoHistory';
import { LONG_TEXT } from './intendedTextField';
import { isTextField, TEXT_FIELD } from './writing';

/**
 * Runs undo or redo in the focused field. Some fields have their own undo history, so the field first gets "undo" or
 * "redo" as an event. If the field ignores the event, the browser's own undo or redo is used.
 */
export function undoInField(step: 'undo' | 'redo'): void {
  const focused = document.activeElement;
  const inputType = step === 'undo' ? 'historyUndo' : 'historyRedo';
  const event = new InputEvent('beforeinput', { inputType, bubbles: true, cancelable: true });
  if (!focused?.dispatchEvent(event)) return;
  // Chromium has one undo history for the whole page. Clearing the changes of all other fields leaves only those of
  // this one. A one-line field, such as a search, doesn't clear them, because the user may still want to restore a
  // deleted message. So when it has nothing left to undo, the app's menu still changes the text that was edited before.
  const others = focused.matches(LONG_TEXT) ? document.querySelectorAll<HTMLElement>(TEXT_FIELD) : [];
  for (const field of others) if (field !== focused) clearUndoHistory(field);
  document.execCommand(step);
}

/**
 * Called before Ctrl+Z or Ctrl+Y changes `event.target`. Returns true if the user is in another text field: the change
 * must then be cancelled. If the user's field has several lines, its own latest change is undone instead.
 */
export function redirectUndo({ inputType, target }: InputEvent): boolean {
  const focused = document.activeElement;
  if (!inputType?.startsWith('history') || target === focused || !isTextField(focused)) return false;
  if (focused?.matches(LONG_TEXT)) undoInField(inputType === 'historyUndo' ? 'undo' : 'redo');
  return true;
}

import { viewChanges } from './viewChanges';
import { focusIntendedText, isPaste, isText, isTextField } from './writing';

/**
 * Milliseconds after a change of the view in which a second Enter or Space is ignored, because the user can't have
 * reacted to the change yet.
 */
const SECOND_PRESS_MS = 500;
/**
 * Milliseconds after a key press in which the user counts as still typing. Slow typists pause almost as long between
 * two letters.
 */
const WRITING_PAUSE_MS = 1000;

interface Press {
  key: string;
  /** True for keys that press the focused button or send a text. Shift+Enter in a text field begins a new line. */
  isPressing: boolean;
  at: number;
  /** The `count` of `viewChanges` when the key went down. */
  view: number;
}

let last: Press | null = null;

const NO_WORDS = { at: Number.NEGATIVE_INFINITY, dialog: null as Element | null };
/**
 * The time at which the user last typed, and the dialog in which they typed. `dialog` is null when they typed outside
 * of dialogs.
 */
let words = NO_WORDS;

/**
 * True for shortcuts and for keys that move the focus or scroll. If they are held down, they keep working after the
 * view has changed.
 */
const isMove = ({ key, altKey, ctrlKey, metaKey }: KeyboardEvent) =>
  altKey || ctrlKey || metaKey || /^(Arrow|Page|Home$|End$|Tab$)/.test(key);

const isPressing = ({ key, shiftKey }: KeyboardEvent) =>
  isTextField(document.activeElement) ? key === 'Enter' && !shiftKey : key === 'Enter' || key === ' ';

/**
 * True when Space or Enter would press a button in a dialog that has opened in the middle of the user's sentence. The
 * sentence ends with a pause, Tab or Enter.
 */
function isAmongWords(event: KeyboardEvent): boolean {
  const { key, timeStamp: now } = event;
  const focused = document.activeElement;
  const dialog = focused?.closest('[role$="dialog"]') ?? null;
  const isOnButton = dialog !== null && focused?.matches('button, [type="checkbox"]') === true;
  const isWriting = now - words.at < WRITING_PAUSE_MS;
  const isStray = isOnButton && isPressing(event) && isWriting && words.dialog !== dialog;
  const isInField = isTextField(focused);
  const isOver = key === 'Tab' || isPressing(event) || (key === 'Escape' && dialog !== null);
  if (isStray) words = { ...words, at: now };
  else if (isOver || !(isOnButton || isInField)) words = NO_WORDS;
  else if (isText(event) || isPaste(event)) words = { at: now, dialog: isOnButton ? null : dialog };
  else if (isWriting) words = { ...words, at: now };
  return isStray;
}

/**
 * Returns true for a key that must be ignored because the view has changed since the user decided to press it.
 * Otherwise, Enter pressed twice on a search result would open the chat and then send the half-written message there.
 */
export function isStaleKey(event: KeyboardEvent): boolean {
  // `timeStamp` is the time of the press. A busy page receives the event later.
  const { key, repeat, timeStamp: now } = event;
  if (['Shift', 'Control', 'Alt', 'Meta'].includes(key)) return false;
  const { count, changedAt } = viewChanges();
  const isPress = isPressing(event);
  const earlier = last?.key === key || (last?.isPressing && isPress && !repeat) ? last : null;
  const isWord = isAmongWords(event);
  if (repeat) {
    if (earlier) earlier.at = now;
    // A held key is ignored if the view has changed since the key was pressed, or if the key was pressed in another
    // window.
    return earlier?.view !== count && !isMove(event);
  }
  // The key would press a button in a dialog that has opened while the user was typing. A space is typed into the text
  // instead, or is ignored if that isn't possible. Enter is always ignored.
  if (isWord) return key !== ' ' || !focusIntendedText();
  const isSecond = earlier && isPress && now - Math.max(earlier.at, changedAt) < SECOND_PRESS_MS;
  if (isSecond && earlier.view !== count) {
    earlier.at = now;
    return true;
  }
  last = { key, isPressing: isPress, at: now, view: count };
  return false;
}

/** Called on a click, so that the next key press isn't ignored as a repetition of the last one. */
export function forgetLastKey(): void {
  last = null;
  words = NO_WORDS;
}

import { viewChanges } from './viewChanges';
import { goOnWriting, isPaste, isText, isTextField } from './writing';

/** Whoever presses a key twice in one go doesn't look in between. */
const SECOND_PRESS_MS = 500;
/** People who write slowly pause as long between two letters. */
const WRITING_PAUSE_MS = 1000;

interface Press {
  key: string;
  /** It pressed what had the focus. */
  isPressing: boolean;
  at: number;
  /** As the view was when the key first went down. */
  view: number;
}

let last: Press | null = null;

const NO_WORDS = { at: Number.NEGATIVE_INFINITY, dialog: null as Element | null };
/** When somebody was last in the middle of writing, and in which dialog. */
let words = NO_WORDS;

/** Keys that move the focus mean whatever is there, and go on while they are held. */
const isMove = ({ key, altKey, ctrlKey, metaKey }: KeyboardEvent) =>
  altKey || ctrlKey || metaKey || /^(Arrow|Page|Home$|End$|Tab$)/.test(key);

const isPressing = ({ key }: KeyboardEvent) => key === 'Enter' || (key === ' ' && !isTextField(document.activeElement));

/**
 * Words that go on over a dialog's button: a space or Enter among them answers nothing that anybody has read. Each one counts
 * as a letter, and so does what else one presses while writing, until a pause or Tab.
 */
function isAmongWords(event: KeyboardEvent): boolean {
  const { key, timeStamp: now } = event;
  const focused = document.activeElement;
  const dialog = focused?.closest('[role$="dialog"]') ?? null;
  const isOnButton = dialog !== null && focused?.matches('button, [type="checkbox"]') === true;
  const isWriting = now - words.at < WRITING_PAUSE_MS;
  const isStray = isOnButton && isPressing(event) && isWriting && words.dialog !== dialog;
  const isInField = isTextField(focused);
  const isSent = isPressing(event) && !(isInField && event.shiftKey);
  const isOver = key === 'Tab' || isSent || (key === 'Escape' && dialog !== null);
  if (isStray) words = { ...words, at: now };
  else if (isOver || !(isOnButton || isInField)) words = NO_WORDS;
  else if (isText(event) || isPaste(event)) words = { at: now, dialog: isOnButton ? null : dialog };
  else if (isWriting) words = { ...words, at: now };
  return isStray;
}

/** For a key that is still held, or pressed a second time, after the view has changed under it. */
export function isStaleKey(event: KeyboardEvent): boolean {
  // When it was pressed: a busy page hears of it later.
  const { key, repeat, timeStamp: now } = event;
  if (['Shift', 'Control', 'Alt', 'Meta'].includes(key)) return false;
  const { count, changedAt } = viewChanges();
  const isPress = isPressing(event);
  const earlier = last?.key === key || (last?.isPressing && isPress && !repeat) ? last : null;
  const isWord = isAmongWords(event);
  if (repeat) {
    if (earlier) earlier.at = now;
    // Without an earlier press it went down in another window.
    return earlier?.view !== count && !isMove(event);
  }
  // A space among words is one of them where the text can take it.
  if (isWord) return key !== ' ' || !goOnWriting();
  const isSecond = earlier && isPress && now - Math.max(earlier.at, changedAt) < SECOND_PRESS_MS;
  if (isSecond && earlier.view !== count) {
    earlier.at = now;
    return true;
  }
  last = { key, isPressing: isPress, at: now, view: count };
  return false;
}

/** After a click the same key is a new one. */
export function forgetLastKey(): void {
  last = null;
  words = NO_WORDS;
}

import { viewChanges } from './viewChanges';
import { isText, isTextField } from './writing';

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
/** When somebody last wrote on over a question that has come up. */
let strayAt = Number.NEGATIVE_INFINITY;

/** Keys that move the focus mean whatever is there, and go on while they are held. */
const isMove = ({ key, altKey, ctrlKey, metaKey }: KeyboardEvent) =>
  altKey || ctrlKey || metaKey || /^(Arrow|Page|Home$|End$|Tab$)/.test(key);

const isPressing = ({ key }: KeyboardEvent) => key === 'Enter' || (key === ' ' && !isTextField(document.activeElement));

/**
 * Words that go on over a dialog's button: a space or Enter among them answers nothing that anybody has read. Each one counts
 * as a letter, until a pause or a key that moves the focus.
 */
function isAmongWords(event: KeyboardEvent): boolean {
  const { timeStamp: now } = event;
  const isOnButton = document.activeElement?.matches('[role$="dialog"] :is(button, [type="checkbox"])') === true;
  const isWord = isOnButton && (isPressing(event) ? now - strayAt < WRITING_PAUSE_MS : isText(event));
  strayAt = isWord ? now : Number.NEGATIVE_INFINITY;
  return isWord && isPressing(event);
}

/** For a key that is still held, or pressed a second time, after the view has changed under it. */
export function isStaleKey(event: KeyboardEvent): boolean {
  // When it was pressed: a busy page hears of it later.
  const { key, repeat, timeStamp: now } = event;
  if (['Shift', 'Control', 'Alt', 'Meta'].includes(key)) return false;
  const { count, changedAt } = viewChanges();
  const isPress = isPressing(event);
  const earlier = last?.key === key || (last?.isPressing && isPress && !repeat) ? last : null;
  if (repeat) {
    if (earlier) earlier.at = now;
    // Without an earlier press it went down in another window.
    return earlier?.view !== count && !isMove(event);
  }
  if (isAmongWords(event)) return true;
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
  strayAt = Number.NEGATIVE_INFINITY;
}

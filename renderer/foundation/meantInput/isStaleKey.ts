import { viewChanges } from './viewChanges';
import { isTextField } from './writing';

/** Whoever presses a key twice in one go doesn't look in between. */
const SECOND_PRESS_MS = 500;

interface Press {
  key: string;
  at: number;
  /** As the view was when the key first went down. */
  view: number;
}

let last: Press | null = null;

/** Keys that move the focus mean whatever is there, and go on while they are held. */
const isMove = ({ key, altKey, ctrlKey, metaKey }: KeyboardEvent) =>
  altKey || ctrlKey || metaKey || /^(Arrow|Page|Home$|End$|Tab$)/.test(key);

const isPressing = ({ key }: KeyboardEvent) => key === 'Enter' || (key === ' ' && !isTextField(document.activeElement));

/** For a key that is still held, or pressed a second time, after the view has changed under it. */
export function isStaleKey(event: KeyboardEvent): boolean {
  // When it was pressed: a busy page hears of it later.
  const { key, repeat, timeStamp: now } = event;
  if (['Shift', 'Control', 'Alt', 'Meta'].includes(key)) return false;
  const { count, changedAt } = viewChanges();
  const earlier = last?.key === key ? last : null;
  if (repeat) {
    if (earlier) earlier.at = now;
    // Without an earlier press it went down in another window.
    return earlier?.view !== count && !isMove(event);
  }
  const isSecond = earlier && isPressing(event) && now - Math.max(earlier.at, changedAt) < SECOND_PRESS_MS;
  if (isSecond && earlier.view !== count) {
    earlier.at = now;
    return true;
  }
  last = { key, at: now, view: count };
  return false;
}

/** After a click the same key is a new one. */
export function forgetLastKey(): void {
  last = null;
}

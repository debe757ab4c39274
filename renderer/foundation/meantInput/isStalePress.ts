import { isTextField } from './writing';

const CONTROLS =
  'a[href], button, input, label, select, summary, textarea, [role="button"], [role="option"], [role="tab"], [role^="menuitem"]';

interface Pressed {
  control: Element | null;
  name: string | null;
}

/** The control that received the first click of a double click. */
let first: Pressed = { control: null, name: null };
/** The element that had the focus before the first click took effect. */
let focused: Element | null = null;
let isStale = false;

/**
 * `control` is null when the user has clicked something else, such as a text or an image. Two such clicks always count
 * as clicks on the same element, because the text or image may have been recreated in between.
 */
function pressedAt({ target }: MouseEvent): Pressed {
  const control = target instanceof Element ? target.closest(CONTROLS) : null;
  return { control, name: control && (control.getAttribute('aria-label') ?? control.textContent) };
}

/**
 * True when the first click has moved the focus to a text field. The second click would only take the focus away from
 * that field.
 */
const hasLedIntoText = () => document.activeElement !== focused && isTextField(document.activeElement);

/** True for a button that opens a menu or popup. The second click would close it again. */
const isOpener = (control: Element) => control.matches('button[aria-haspopup]');

/**
 * Returns true when the second click of a double click must be ignored, because the first has changed something. For
 * example, the first click removes a row, and the second would remove the row that has moved up. Also true if the first
 * click has opened a menu or has led to a text field.
 */
export function isStalePress(event: MouseEvent): boolean {
  // Clicks by keyboard or by code have `detail` 0. They are never ignored.
  if (event.detail === 0) return false;
  if (event.type === 'click' && event.detail === 1) focused = document.activeElement;
  if (event.type !== 'mousedown') return isStale && event.detail > 1;
  const pressed = pressedAt(event);
  if (event.detail === 1) first = pressed;
  const isElsewhere = pressed.control !== first.control || pressed.name !== first.name;
  const isDone = pressed.control !== null && (isOpener(pressed.control) || hasLedIntoText());
  isStale = event.detail > 1 && (isElsewhere || isDone);
  return isStale;
}

import { UNSEEN_MS } from './movedRows';
import { isTextField, isUserTypingIn } from './writing';

const CONTROLS =
  'a[href], button, input, label, select, summary, textarea, [role="button"], [role="option"], [role="tab"], [role^="menuitem"]';

/**
 * Milliseconds after a menu has closed in which a second click in the place of the chosen item is ignored. On a slow
 * network, nothing else shows yet that the first click has worked.
 */
const AFTER_MENU_MS = 1000;

/** Pixels that the pointer may move between two clicks on the same button. */
const SAME_PLACE = 10;

interface Pressed {
  control: Element | null;
  name: string | null;
  x: number;
  y: number;
}

/** The control that received the first click of a double click. */
let first: Pressed = { control: null, name: null, x: 0, y: 0 };
/**
 * The time at which the last clicked control disappeared, usually with its row or dialog, or of a later click that was
 * ignored for this reason. Null while the control exists.
 */
let goneAt: number | null = null;
/** The time at which the user last chose a day or an entry in a popup of the browser. This closes the popup. */
let chosenAt = Number.NEGATIVE_INFINITY;
/**
 * The element that had the focus just before the page reacted to the first click of a double click. Usually, this is
 * the clicked element.
 */
let focused: Element | null = null;
/** True when the second click of a double click hits another control than the first, or the same after a change. */
let isElsewhere = false;
let isStale = false;

/**
 * `control` is null for a click on something that isn't a control, such as a text or an image. Two such clicks count as
 * clicks on the same element, because the element may have been recreated in between.
 */
function pressedAt({ target, clientX: x, clientY: y }: MouseEvent): Pressed {
  const control = target instanceof Element ? target.closest(CONTROLS) : null;
  const name = control && (control.getAttribute('aria-label') ?? control.textContent);
  return { control, name, x, y };
}

/** Called for `pointerover` events. Browsers also send one when another row moves below a resting pointer. */
export function recordGoneControl({ timeStamp }: MouseEvent): void {
  const { control } = first;
  // A drawer that has closed still exists, but is inert.
  if (control && (!control.isConnected || control.closest('[inert]'))) goneAt ??= timeStamp;
}

/**
 * Called for `change` events. The page can't see clicks in the popup that the browser opens for a date or select field.
 * The second click of a double click in it would hit the button below, for example "Send request". Events that a script
 * has sent aren't trusted.
 */
export function recordChoice({ target, timeStamp, isTrusted }: Event): void {
  const hasPopup = isTrusted && target instanceof Element && target.matches('select, input[type="date"]');
  if (hasPopup && !isUserTypingIn(target)) chosenAt = timeStamp;
}

/**
 * True when the user clicks a button again because the server is slow, and its row, dialog or menu has just disappeared.
 * The click would hit the next row, and for example also cancel the next reminder. Behind a dialog or menu, it would hit
 * any button of the page, and for example decline a request. Also true right after `recordChoice`.
 */
function isMeantForGoneControl({ control, x, y }: Pressed, { timeStamp }: MouseEvent): boolean {
  if (timeStamp - chosenAt < UNSEEN_MS) return true;
  if (control === null || goneAt === null || Math.hypot(x - first.x, y - first.y) >= SAME_PLACE) return false;
  // The "…" button of the next row is often right below the chosen item, and only opens a menu. Users who download one
  // file after the other click it at once.
  const opensMenu = control.matches('[aria-haspopup="menu"]');
  if (first.control?.closest('[role="menu"]') && !opensMenu) return timeStamp - goneAt < AFTER_MENU_MS;
  const isInRow = control.closest('li, article') !== null;
  return (isInRow || first.control?.closest('[role="dialog"]') != null) && timeStamp - goneAt < UNSEEN_MS;
}

/**
 * True when the first click of a double click has moved the focus to a text field, or out of the control's dialog
 * because it has closed this dialog. The second click would take the focus away again.
 */
function hasMovedFocus(control: Element): boolean {
  const { activeElement } = document;
  if (activeElement === focused) return false;
  return isTextField(activeElement) || control.closest('[role="dialog"]')?.contains(activeElement) === false;
}

/**
 * True for a button or selection field that opens, unfolds or switches something, which the second click would undo,
 * and for a link, whose page would open twice. In a text that the user can edit, a double click on a link selects a
 * word.
 */
const isSwitch = (control: Element) =>
  control.matches(':is(button, input[readonly]):is([aria-haspopup], [aria-expanded], [aria-pressed]), a[href]') &&
  !control.closest('[contenteditable="true"]');

/**
 * Returns true when the second click of a double click must be ignored, because the first click has changed the view.
 * For example, the first click removes a row, and the second would remove the next row, which has moved up.
 */
export function isStalePress(event: MouseEvent): boolean {
  // Clicks by keyboard or by code have `detail` 0. They are never ignored.
  if (event.detail === 0) return false;
  if (event.type === 'click' && event.detail === 1) focused = document.activeElement;
  // A folder in a list is selected by the first click, and opened by `dblclick`.
  if (event.type !== 'mousedown') return event.type === 'dblclick' ? isElsewhere : isStale;
  const pressed = pressedAt(event);
  const isForGoneControl = isMeantForGoneControl(pressed, event);
  if (event.detail === 1) first = pressed;
  isElsewhere = isForGoneControl || pressed.control !== first.control || pressed.name !== first.name;
  const isDone = pressed.control !== null && (isSwitch(pressed.control) || hasMovedFocus(pressed.control));
  isStale = isForGoneControl || (event.detail > 1 && (isElsewhere || isDone));
  // Users who see that an ignored click has done nothing click the next row again. This click counts, unless it follows
  // as quickly as the second click of a double click.
  if (isForGoneControl) goneAt = event.timeStamp;
  else if (!isStale) goneAt = null;
  return isStale;
}

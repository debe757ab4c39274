import { isTextField } from './writing';

const CONTROLS =
  'a[href], button, input, label, select, summary, textarea, [role="button"], [role="option"], [role="tab"], [role^="menuitem"]';

interface Pressed {
  control: Element | null;
  name: string | null;
}

/** Where the pointer went down first, of the clicks that come in one go. */
let first: Pressed = { control: null, name: null };
/** Where the focus was before that click did anything. */
let focused: Element | null = null;
let isStale = false;

/** Beside controls nothing differs: a word or a drawn thing may be drawn anew between two clicks. */
function pressedAt({ target }: MouseEvent): Pressed {
  const control = target instanceof Element ? target.closest(CONTROLS) : null;
  return { control, name: control && (control.getAttribute('aria-label') ?? control.textContent) };
}

/** The first click has opened what one writes in: the second would only take the keys away from there. */
const hasLedIntoText = () => document.activeElement !== focused && isTextField(document.activeElement);

/** The second click would close the menu or palette that the first has opened. */
const isOpener = (control: Element) => control.matches('button[aria-haspopup]');

/**
 * For a double click whose second half falls on something else than the first: another row that moved up, what lay under a
 * dialog, "Stop" where "Start" was. Also for one whose first half has done all that was meant: led away, opened a menu.
 */
export function isStalePress(event: MouseEvent): boolean {
  // The keyboard and programs count no clicks.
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

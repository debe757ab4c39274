import { isContinuedAfterClick, isViewAwaited } from './intendedTextField';

/**
 * Buttons that don't take the focus from a half-written text. Three kinds do take it: tabs need it for the arrow keys,
 * draggable elements couldn't be dragged without it, and buttons in a `nav` lead away from the text.
 */
const BUTTON = 'button:not([role="tab"], [draggable="true"] *, nav *)';
const CONTROL = 'a, input, select, textarea, [contenteditable="true"], [tabindex]';

/** The last clicked button, if the focus has stayed in the text. Null after the next key. */
let pressed: HTMLElement | null = null;

/** True when the user has just clicked a button, and the focus has stayed in the text. */
export const hasKeptTextFocus = (): boolean =>
  pressed !== null && isContinuedAfterClick(document.activeElement, pressed);

/**
 * Called for each key. Before Page Up and Page Down, moves the focus to the clicked button, so that they scroll the
 * part of the page that the user has clicked.
 */
export function handleKeyAfterClick(key: string): void {
  if (/^Page/.test(key) && hasKeptTextFocus()) pressed?.focus({ preventScroll: true });
  pressed = null;
}

const isSelecting = (text: Element) =>
  text instanceof HTMLTextAreaElement
    ? text.selectionStart !== text.selectionEnd
    : getSelection()?.isCollapsed === false;

/**
 * Returns true when a click on a button must leave the focus in the text that the user is writing. If the focus moved
 * to the button, for example "Play" beside a note, the next Enter would press it again. Returns false if the button's
 * panel has another text box, because the user may want to type there.
 */
export function startKeptTextFocus({ target, button }: MouseEvent): boolean {
  const { activeElement: text } = document;
  // A right click doesn't activate the clicked button, so the focus stays in the text even for buttons that `BUTTON`
  // excludes.
  const pressable = button === 2 ? 'button' : BUTTON;
  const control = target instanceof Element ? target.closest<HTMLElement>(`${pressable}, ${CONTROL}`) : null;
  // A middle click must not leave the focus in the text, because on Linux, it pastes into the focused element.
  const isPress = button !== 1 && control?.matches(pressable);
  const isLeft = isPress && isContinuedAfterClick(text, control) && !text.contains(control) && !isSelecting(text);
  pressed = isLeft ? control : null;
  return pressed !== null;
}

/**
 * Called after each click. If the click has left the focus in a text, moves it to the clicked button when that text has
 * disappeared, or while the opened view is still loading.
 */
export function focusClickedButton(): void {
  if (document.activeElement === document.body || isViewAwaited()) pressed?.focus({ preventScroll: true });
}

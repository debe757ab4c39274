import { goesOnBeside, isViewAwaited } from './textMeant';

/**
 * Whoever clicks on a tab may go on to the next by keys, what can be dragged needs the press for that, and a navigation leads
 * away from the text.
 */
const BUTTON = 'button:not([role="tab"], [draggable="true"] *, nav *)';
const CONTROL = 'a, input, select, textarea, [contenteditable="true"], [tabindex]';

/** The button that was pressed last, if the caret stayed in a text all the same, until the next key. */
let pressed: HTMLElement | null = null;

export const hasLeftCaret = (): boolean => pressed !== null && goesOnBeside(document.activeElement, pressed);

/** Any key says what it is for, but for those that turn pages: they mean what was clicked, or what that has opened. */
export function endLeftCaret(key: string): void {
  if (/^Page/.test(key) && hasLeftCaret()) pressed?.focus({ preventScroll: true });
  pressed = null;
}

const isSelecting = (text: Element) =>
  text instanceof HTMLTextAreaElement
    ? text.selectionStart !== text.selectionEnd
    : getSelection()?.isCollapsed === false;

/** Whoever presses a button amid a sentence goes on writing, unless the panel of that button has a text of its own. */
export function leavesCaret({ target, button }: MouseEvent): boolean {
  const { activeElement: text } = document;
  // A right click presses nothing, wherever that would lead.
  const pressable = button === 2 ? 'button' : BUTTON;
  const control = target instanceof Element ? target.closest<HTMLElement>(`${pressable}, ${CONTROL}`) : null;
  // A middle click pastes into what has the focus after it.
  const isPress = button !== 1 && control?.matches(pressable);
  const isLeft = isPress && goesOnBeside(text, control) && !text.contains(control) && !isSelecting(text);
  pressed = isLeft ? control : null;
  return pressed !== null;
}

/** What the click opens may still be on its way, or has taken the text away: then the button has the keys, as ever. */
export function settleCaret(): void {
  if (document.activeElement === document.body || isViewAwaited()) pressed?.focus({ preventScroll: true });
}

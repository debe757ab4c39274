/** The control that lost the focus because it was disabled, such as "Save" while a form is being saved. */
let left: HTMLElement | null = null;

const isFocusFree = () => document.activeElement === document.body;

/** Called when the user clicks or focuses something else. The disabled control then doesn't get the focus back. */
export function forgetLostFocus(): void {
  left = null;
}

/** True while the control that had the focus is disabled. It gets the focus back when it is enabled again. */
export const isFocusComingBack = (): boolean => left?.isConnected === true;

function heedDisabled(): void {
  const { activeElement } = document;
  // The disabled control still has the focus, so it is remembered now. In a background window, no event reports that
  // the browser takes the focus away.
  if (activeElement instanceof HTMLElement && activeElement.matches(':disabled')) left = activeElement;
  if (!left || left.matches(':disabled')) return;
  if (left.isConnected && isFocusFree()) left.focus({ preventScroll: true });
  left = null;
}

/**
 * Keeps the focus in a dialog when the user presses Tab after the focused control was removed or disabled. Otherwise,
 * the focus would move to the page below.
 */
export function stayInDialog({ key }: KeyboardEvent): void {
  if (key !== 'Tab' || !isFocusFree()) return;
  const dialogs = [...document.querySelectorAll<HTMLElement>('[aria-modal="true"]')];
  // The last dialog in the page may already be closed. It then can't get the focus, so the one before it is tried.
  while (isFocusFree() && dialogs.length > 0) dialogs.pop()?.focus();
}

/**
 * When a control is enabled again, returns the focus that it lost while it was disabled. Otherwise, a second Enter on
 * "Save" after a failed save would do nothing.
 */
export function watchDisabledControls(): void {
  new MutationObserver(heedDisabled).observe(document, { subtree: true, attributeFilter: ['disabled'] });
}

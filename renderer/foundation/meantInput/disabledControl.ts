/** The control that had the focus when it was disabled, as happens while a form is saved. */
let left: HTMLElement | null = null;

const isFocusFree = () => document.activeElement === document.body;

/** Forgets the disabled control when the user continues elsewhere, so that it doesn't get the focus back. */
export function forgetLostFocus(): void {
  left = null;
}

/** True while nothing has the focus, because a disabled control will get it back. */
export const isFocusComingBack = (): boolean => left?.isConnected === true;

function heedDisabled(): void {
  const { activeElement } = document;
  // The browser removes the focus from the control later. It sends no event for this while another window is in front,
  // so the control is already remembered here.
  if (activeElement instanceof HTMLElement && activeElement.matches(':disabled')) left = activeElement;
  if (!left || left.matches(':disabled')) return;
  if (left.isConnected && isFocusFree()) left.focus({ preventScroll: true });
  left = null;
}

/**
 * Keeps Tab in the dialog whose focused control was removed or disabled. Otherwise the focus would move to the page
 * below.
 */
export function stayInDialog({ key }: KeyboardEvent): void {
  if (key !== 'Tab' || !isFocusFree()) return;
  const dialogs = [...document.querySelectorAll<HTMLElement>('[aria-modal="true"]')];
  // Closed dialogs can't get the focus, so the next one is tried.
  while (isFocusFree() && dialogs.length > 0) dialogs.pop()?.focus();
}

/**
 * Returns the focus to a control that was disabled during its action, unless something else has it by then. Otherwise,
 * after a failed save, a second Enter on "Save" would do nothing, because the browser takes the focus from disabled
 * controls.
 */
export function watchDisabledControls(): void {
  new MutationObserver(heedDisabled).observe(document, { subtree: true, attributeFilter: ['disabled'] });
}

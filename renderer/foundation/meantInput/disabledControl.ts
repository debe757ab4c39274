/** What had the focus when it was disabled, as a form is while it is saved. */
let left: HTMLElement | null = null;

const isFocusFree = () => document.activeElement === document.body;

/** The person went on with something else. */
export function forgetLostFocus(): void {
  left = null;
}

/** Nothing has the focus for now: a control that is still there gets it back. */
export const isFocusComingBack = (): boolean => left?.isConnected === true;

function heedDisabled(): void {
  const { activeElement } = document;
  // The browser takes its focus away later, and tells nobody while another window is in front.
  if (activeElement instanceof HTMLElement && activeElement.matches(':disabled')) left = activeElement;
  if (!left || left.matches(':disabled')) return;
  if (left.isConnected && isFocusFree()) left.focus({ preventScroll: true });
  left = null;
}

/** With a control that has gone or is disabled, Tab would lead out of its dialog to what lies below. */
export function stayInDialog({ key }: KeyboardEvent): void {
  if (key !== 'Tab' || !isFocusFree()) return;
  const dialogs = [...document.querySelectorAll<HTMLElement>('[aria-modal="true"]')];
  // Closed ones take no focus.
  while (isFocusFree() && dialogs.length > 0) dialogs.pop()?.focus();
}

/** A control that is disabled while it works gets the focus back, unless something else has it by then. */
export function watchDisabledControls(): void {
  new MutationObserver(heedDisabled).observe(document, { subtree: true, attributeFilter: ['disabled'] });
}

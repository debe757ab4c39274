/** Returns the first incomplete date or time field of a form. */
export const halfTypedIn = (form: Element | null | undefined): HTMLInputElement | null | undefined =>
  form?.querySelector<HTMLInputElement>('input:is([type^="date"], [type="time"]):invalid');

/**
 * Focuses the first incomplete date or time field of a form, and shows the browser's message about it. Returns true if
 * there is one.
 */
export function focusHalfTyped(form: Element | null): boolean {
  const field = halfTypedIn(form);
  field?.focus();
  // Delayed, because the browser would hide the message at once if the user has pressed Enter in the field.
  setTimeout(() => field?.reportValidity());
  return Boolean(field);
}

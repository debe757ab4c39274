/** A date or time of a form that isn't typed to its end. */
export const halfTypedIn = (form: Element | null | undefined): HTMLInputElement | null | undefined =>
  form?.querySelector<HTMLInputElement>('input:is([type^="date"], [type="time"]):invalid');

/** Brings whoever sends a form back to a date or time that isn't typed to its end; true when there was one. */
export function focusHalfTyped(form: Element | null): boolean {
  const field = halfTypedIn(form);
  field?.focus();
  return Boolean(field);
}

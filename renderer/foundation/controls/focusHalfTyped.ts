/** Brings whoever sends a form back to a date or time that isn't typed to its end; true when there was one. */
export function focusHalfTyped(form: Element | null): boolean {
  const field = form?.querySelector<HTMLInputElement>('input:is([type^="date"], [type="time"]):invalid');
  field?.focus();
  return Boolean(field);
}

/**
 * A date that is half typed has no value, and would be taken for none. Whoever sends such a form is brought back to it;
 * true when there was one.
 */
export function focusHalfTyped(form: Element | null): boolean {
  const field = form?.querySelector<HTMLInputElement>('input:invalid');
  field?.focus();
  return Boolean(field);
}

/** What had the focus has gone or is out of sight; the browser takes it from a hidden control only with the next drawing. */
export function hasLostFocus(): boolean {
  const { activeElement, body } = document;
  return !activeElement || activeElement === body || activeElement.getClientRects().length === 0;
}

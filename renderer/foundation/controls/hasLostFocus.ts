/**
 * True when the focused element was removed or hidden. A browser removes the focus from a hidden element only with the
 * next frame.
 */
export function hasLostFocus(): boolean {
  const { activeElement, body } = document;
  return !activeElement || activeElement === body || activeElement.getClientRects().length === 0;
}

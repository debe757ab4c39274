/**
 * True when the focused element was removed or hidden. Hidden elements are checked here, because the browser leaves the
 * focus in them until the next frame.
 */
export function hasLostFocus(): boolean {
  const { activeElement, body } = document;
  return !activeElement || activeElement === body || activeElement.getClientRects().length === 0;
}

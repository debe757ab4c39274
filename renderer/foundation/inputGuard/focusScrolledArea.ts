/**
 * Called when a mouse button is pressed. Makes the scrolled area around the pointer focusable if it is inside a
 * focusable panel. Otherwise, a click beside the text would focus the panel, and Page Down would no longer scroll the
 * area.
 */
export function focusScrolledArea({ target }: Event): void {
  if (!(target instanceof Element)) return;
  // The element that the click would focus. A long text field scrolls too, but must stay reachable with Tab.
  const focused = target.closest('[tabindex], textarea, [contenteditable="true"]');
  for (let area = focused && target; area && area !== focused; area = area.parentElement) {
    const isScrolled = area.scrollHeight > area.clientHeight && /auto|scroll/.test(getComputedStyle(area).overflowY);
    if (isScrolled && area instanceof HTMLElement) {
      area.tabIndex = -1;
      return;
    }
  }
}

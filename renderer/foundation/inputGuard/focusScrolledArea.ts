/**
 * Called when a mouse button is pressed. Makes the scrolled area around the pointer focusable if it is inside a
 * focusable panel. Otherwise, a click beside the text would focus the panel, and Page Down would no longer scroll the
 * area.
 */
export function focusScrolledArea({ target }: Event): void {
  if (!(target instanceof Element)) return;
  const panel = target.closest('[tabindex]');
  for (let area = panel && target; area && area !== panel; area = area.parentElement) {
    const isScrolled = area.scrollHeight > area.clientHeight && /auto|scroll/.test(getComputedStyle(area).overflowY);
    if (isScrolled && area instanceof HTMLElement) {
      area.tabIndex = -1;
      return;
    }
  }
}

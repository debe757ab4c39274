export const MENU_ITEM_SELECTOR = '[role="menuitem"], [role="menuitemradio"], [role="menuitemcheckbox"]';

/** Beside a long menu stands a submenu that scrolls by itself: the page must stay where it is. */
export function focusMenuItemInView(entry: HTMLElement): void {
  const group = entry.closest<HTMLElement>('.inline-submenu__group--side');
  entry.focus({ preventScroll: group !== null });
  if (!group) return;
  const shown = group.getBoundingClientRect();
  const { top, bottom } = entry.getBoundingClientRect();
  if (top < shown.top) group.scrollTop -= shown.top - top;
  else if (bottom > shown.bottom) group.scrollTop += bottom - shown.bottom;
}

const withHyphens = (id: string) => id.replace(/_/g, '-');

export const messageMenuTestId = ({ action, preset }: { action: string; preset?: string }): string =>
  `message-${withHyphens(action)}${preset ? `-${withHyphens(preset)}` : ''}`;

/** The one submenu that stands open beside its menu, in the whole window. */
export const openSubmenu = {
  close: null as (() => void) | null,

  /** Closes the one that was open. */
  opened(close: () => void): void {
    if (this.close !== close) this.close?.();
    this.close = close;
  },

  closed(close: () => void): void {
    if (this.close === close) this.close = null;
  },
};

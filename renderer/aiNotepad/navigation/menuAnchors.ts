/** Where a context menu opens, and what gets the focus back when it closes. */
export interface MenuAnchor {
  /** In the window, in pixels. */
  x: number;
  y: number;
  returnFocusTo: HTMLElement | null;
}

const INSET = 16;
const MOST_BELOW = 24;

/** For a menu that was asked for without a pointer: it opens beside the start of the element's text. */
export function keyboardMenuAnchor(element: HTMLElement): MenuAnchor {
  const { left, top, height } = element.getBoundingClientRect();
  return { x: left + INSET, y: top + Math.min(height, MOST_BELOW), returnFocusTo: element };
}

export const isContextMenuKey = ({ key, shiftKey }: Pick<KeyboardEvent, 'key' | 'shiftKey'>): boolean =>
  key === 'ContextMenu' || (key === 'F10' && shiftKey);

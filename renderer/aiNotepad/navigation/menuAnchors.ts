/** Position of a context menu, and the element that gets the keyboard focus when the menu closes. */
export interface MenuAnchor {
  /** Pixels from the top left corner of the window. */
  x: number;
  y: number;
  returnFocusTo: HTMLElement | null;
}

const INSET = 16;
const MOST_BELOW = 24;

/** Position of a menu that was opened by keyboard: next to the start of the element's text. */
export function keyboardMenuAnchor(element: HTMLElement): MenuAnchor {
  const { left, top, height } = element.getBoundingClientRect();
  return { x: left + INSET, y: top + Math.min(height, MOST_BELOW), returnFocusTo: element };
}

export const isContextMenuKey = ({ key, shiftKey }: Pick<KeyboardEvent, 'key' | 'shiftKey'>): boolean =>
  key === 'ContextMenu' || (key === 'F10' && shiftKey);

import { menuButtonOf } from './menuButtonOf';

/**
 * True while the user selects an entry in an open menu. Content that appears meanwhile must not take the focus. A
 * selected entry keeps the focus for a moment after the menu has closed, and then the result is false.
 */
export const isInMenu = (): boolean =>
  menuButtonOf(document.activeElement)?.matches('[aria-haspopup="menu"][aria-expanded="true"]') === true;

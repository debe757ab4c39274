import { menuButtonOf } from './menuButtonOf';

/**
 * The person is choosing in a menu: what comes up below it leaves the focus there. The entry that was chosen has it a moment
 * longer than the menu is open, and may lead anywhere.
 */
export const isInMenu = (): boolean =>
  menuButtonOf(document.activeElement)?.matches('[aria-haspopup="menu"][aria-expanded="true"]') === true;

import { menuButtonOf } from './menuButtonOf';

/** True while the user selects an entry in an open menu. Content that appears meanwhile must not take the focus. */
export const isInMenu = (): boolean =>
  menuButtonOf(document.activeElement)?.matches('[aria-haspopup="menu"][aria-expanded="true"]') === true;

/*
 * Hands two navigation thunks to `lateBound` when this module is first imported, and declares the
 * type of their slot.
 */
import { lateBound } from '../foundation/lateBound';
import { connectionChange } from './connectionThunks';
import { selectChatId } from './selectChatId';

const navigationActions = { connectionChange, selectChatId };

declare module '../foundation/lateBound' {
  interface LateBoundSlots {
    NavigationActions: typeof navigationActions;
  }
}

lateBound.setNavigationActions(navigationActions);

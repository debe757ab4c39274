import { store } from '../../foundation/store/store';
import { selectUploadRunning } from '../commands/BusyGuard';
import { isFormFilledIn } from '../commands/useIsLockedWithForm';
import { findOpener } from './opener';

/**
 * Reloads the page and returns true. Returns false without a reload when an upload or a filled-in form would be lost,
 * or when the user would be signed out.
 */
export function reloadTab(): boolean {
  if (!findOpener()?._the_morel || selectUploadRunning(store.getState()) || isFormFilledIn()) return false;
  location.reload();
  return true;
}

import { store } from '../../foundation/store/store';
import { selectUploadRunning } from '../commands/BusyGuard';
import { isFormFilledIn } from '../commands/useLeftForm';
import { findOpener } from './opener';

/**
 * Reloads the page and returns true. Returns false when an upload or a filled-in form would be lost, or when no session
 * is available to sign in again.
 */
export function reloadTab(): boolean {
  if (!findOpener()?._the_morel || selectUploadRunning(store.getState()) || isFormFilledIn()) return false;
  location.reload();
  return true;
}

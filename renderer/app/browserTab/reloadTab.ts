import { store } from '../../foundation/store/store';
import { selectUploadRunning } from '../commands/BusyGuard';
import { isFormFilledIn } from '../commands/useLeftForm';
import { findOpener } from './opener';

/** Loads the page anew, unless something would be lost with it, or nobody could sign it in again. Answers whether it does. */
export function reloadTab(): boolean {
  if (!findOpener()?._the_morel || selectUploadRunning(store.getState()) || isFormFilledIn()) return false;
  location.reload();
  return true;
}

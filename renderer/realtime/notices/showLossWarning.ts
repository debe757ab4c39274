import { translator } from '../../foundation/text/translator';
import { showToast, type ToastOptions } from '../../foundation/utils/showToast';
import { isUserAtWindow } from '../presence/userActivity';

const SHOWN_MS = 10_000;

/**
 * Warns the user about a loss, for example when somebody has deleted the note that the user is reading. If the user
 * isn't at the window, the warning doesn't close by itself. Returns the ID of the toast.
 */
export function showLossWarning(
  name: string | null | undefined,
  text: string,
  action?: ToastOptions['action'],
): string {
  const words = [name, translator.__(text)].filter(Boolean).join(': ');
  return showToast(words, 'warning', { autoClose: isUserAtWindow() && SHOWN_MS, ...(action && { action }) });
}

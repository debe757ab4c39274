import { translator } from '../../foundation/text/translator';
import { showToast, type ToastOptions } from '../../foundation/utils/showToast';
import { isPersonAtWindow } from '../presence/personThere';

const SHOWN_MS = 10_000;

/**
 * Tells the user that somebody else has removed something that the user had open or was writing. If the user isn't at
 * the window, the message stays until they close it.
 */
export function tellOfLoss(name: string | null | undefined, text: string, action?: ToastOptions['action']): void {
  const words = [name, translator.__(text)].filter(Boolean).join(': ');
  showToast(words, 'warning', { autoClose: isPersonAtWindow() && SHOWN_MS, ...(action && { action }) });
}

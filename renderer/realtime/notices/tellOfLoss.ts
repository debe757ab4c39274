import { translator } from '../../foundation/text/translator';
import { showToast, type ToastOptions } from '../../foundation/utils/showToast';
import { isPersonAtWindow } from '../presence/personThere';

const SHOWN_MS = 10_000;

/** Somebody else has taken from the person what they had open, or were writing in. Who isn't there reads it when they are. */
export function tellOfLoss(name: string | null | undefined, text: string, action?: ToastOptions['action']): void {
  const words = [name, translator.__(text)].filter(Boolean).join(': ');
  showToast(words, 'warning', { autoClose: isPersonAtWindow() && SHOWN_MS, ...(action && { action }) });
}

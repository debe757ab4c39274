import { translator } from '../../foundation/text/translator';
import { showToast, type ToastKind } from '../../foundation/utils/showToast';

const NOTICE_MS = 5000;
const LETTER_MS = 80;

/** Shows a toast, which stays longer if the text is long. */
export function showCalendarToast(words: string, kind: ToastKind): void {
  showToast(words, kind, { autoClose: NOTICE_MS + words.length * LETTER_MS, closeLabel: 'calendar_dismiss_notice' });
}

/** Shows the server's warning or, if there is none, the success message with the translation key `done`. */
export const showChangeResult = (warning: string, done: string) =>
  showCalendarToast(warning || translator.__(done), warning ? 'warning' : 'success');

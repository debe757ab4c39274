import { dialog } from 'electron';
import { hostTranslator } from '../../hostTranslator';

/**
 * Asks whether to replace a screenshot in the library whose annotations have changed since the user opened it. The
 * dialog has no parent window, because the main window may be hidden.
 */
export async function askToReplace(): Promise<boolean> {
  const [message = '', detail = '', keep = '', replace = ''] = [
    'screenshot_changed_meanwhile',
    'screenshot_changed_meanwhile_detail',
    'cancel_word',
    'screenshot_replace',
  ].map((key) => hostTranslator.__(key));
  const { response } = await dialog.showMessageBox({
    type: 'question',
    message,
    detail,
    buttons: [keep, replace],
    defaultId: 0,
    cancelId: 0,
  });
  return response === 1;
}

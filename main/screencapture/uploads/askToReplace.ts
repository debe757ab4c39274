import { dialog } from 'electron';
import { hostTranslator } from '../../hostTranslator';

/** Somebody else has drawn on the same screenshot. The main window may be hidden by now, so the question stands alone. */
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

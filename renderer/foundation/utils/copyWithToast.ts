import { copyTextAndHtmlToClipboard, copyToClipboard } from './copyToClipboard';
import { showToast } from './showToast';

/**
 * Copies a text and shows a toast with the result. `done` is the toast's text after a success, or null if the view
 * shows the success itself. Returns false when the browser refuses to copy.
 */
export async function copyWithToast(text: string, done: string | null, html = ''): Promise<boolean> {
  try {
    await (html ? copyTextAndHtmlToClipboard(text, html) : copyToClipboard(text));
  } catch {
    showToast('copy_failed', 'error');
    return false;
  }
  if (done) showToast(done, 'success');
  return true;
}

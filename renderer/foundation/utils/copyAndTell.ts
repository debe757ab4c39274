import { copyTextAndHtmlToClipboard, copyToClipboard } from './copyToClipboard';
import { showToast } from './showToast';

/** Says whether it worked, with the words of what was copied; a view that shows it by itself gives none. */
export async function copyAndTell(text: string, done: string | null, html = ''): Promise<boolean> {
  try {
    await (html ? copyTextAndHtmlToClipboard(text, html) : copyToClipboard(text));
  } catch {
    showToast('copy_failed', 'error');
    return false;
  }
  if (done) showToast(done, 'success');
  return true;
}

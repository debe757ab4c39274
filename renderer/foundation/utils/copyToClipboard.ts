/*
 * Puts plain text, or text together with HTML, on the clipboard. Desktop builds hand the content
 * to the platform, and other builds use the browser's clipboard. There, a refusal is logged and
 * thrown again, so that the caller can tell the user.
 */
import { isDesktopBuild } from '../identity/appIdentity';
import { log } from '../log/log';
import { platform } from '../platform/platform';

/** Rejects if the browser doesn't allow copying, for example in a tab that doesn't have the focus. */
export async function copyToClipboard(text = ''): Promise<void> {
  if (isDesktopBuild) return platform.clipboard.writeText(text);
  try {
    await navigator.clipboard.writeText(text);
    log.info('[utils/copyToClipboard]', 'Copied to clipboard successfully!');
  } catch (refusal) {
    log.error('[utils/copyToClipboard]', 'Unable to write to clipboard. :-(');
    throw refusal;
  }
}

/** Like `copyToClipboard`, rejects if the browser doesn't allow copying. */
export async function copyTextAndHtmlToClipboard(text: string, html: string): Promise<void> {
  if (isDesktopBuild) return platform.clipboard.write({ text, html });
  const flavour = (type: string, content: string) => ({ [type]: new Blob([content], { type }) });
  try {
    // Without `ClipboardItem`, only the plain text is copied. The HTML is dropped, and the call
    // still succeeds.
    if (typeof ClipboardItem === 'undefined') await navigator.clipboard.writeText(text);
    else {
      const item = new ClipboardItem({ ...flavour('text/plain', text), ...flavour('text/html', html) });
      await navigator.clipboard.write([item]);
    }
    log.info('[utils/copyTextAndHtmlToClipboard]', 'Copied to clipboard');
  } catch (refusal) {
    log.error('[utils/copyTextAndHtmlToClipboard]', 'Unable to write to clipboard');
    throw refusal;
  }
}

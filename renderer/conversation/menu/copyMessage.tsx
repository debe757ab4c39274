/*
 * Copies a message in two formats, drawing its Markdown with React into an element outside the
 * page to obtain the HTML. The Markdown modules are imported only when a copy needs them. If the
 * drawing fails, the text is still copied, with empty HTML.
 */
import { createRoot } from 'react-dom/client';
import { log } from '../../foundation/log/log';
import { copyWithToast } from '../../foundation/utils/copyWithToast';
import type { Message } from '../../server/chatAdapters/records';
import { DrawnNotifier } from '../row/DrawnNotifier';
import { isTooMuchMarkdown } from '../text/isTooMuchMarkdown';
import { messageCopyText } from './messageCopyText';

async function toHtml(text: string): Promise<string> {
  if (isTooMuchMarkdown(text)) return '';
  const [{ default: Markdown }, { messageMarkdownPlugins }, { tidyMarkdown }] = await Promise.all([
    import('react-markdown'),
    import('../body/markdown/messageMarkdown'),
    import('../body/markdown/tidyMarkdown'),
  ]);
  const sheet = document.createElement('div');
  return new Promise((resolve, reject) => {
    // React reports errors during drawing here instead of throwing them from `render`. Without
    // this, the promise would never settle and nothing would be copied.
    const root = createRoot(sheet, { onUncaughtError: reject });
    const onDrawn = () => {
      resolve(sheet.innerHTML);
      // The HTML is read first, because unmounting empties the element. The unmounting waits for a
      // later task, so it doesn't interrupt the drawing that called this.
      setTimeout(() => root.unmount());
    };
    root.render(
      <DrawnNotifier onDrawn={onDrawn}>
        <Markdown remarkPlugins={messageMarkdownPlugins}>{tidyMarkdown(text)}</Markdown>
      </DrawnNotifier>,
    );
  });
}

/** Copies a message as plain text and as HTML. Apps that support HTML keep its formatting. */
export async function copyMessage(message: Message): Promise<void> {
  const text = messageCopyText(message);
  if (!text) return;
  const html = await toHtml(text).catch((failure) => {
    log.warn('[messageCopy] the HTML could not be drawn; copying the text alone', failure);
    return '';
  });
  await copyWithToast(text, 'chat_copied_text', html);
}

import { ClipboardItem, clipboard } from 'electron';
import { z } from 'zod';
import { fromMainPage, handlePageRequest } from '../ipc/pageMessages';

/** Lets the pages put texts on the system's clipboard. They read it as the browser allows them to. */
export function installClipboardHandlers(): void {
  const from = fromMainPage;
  handlePageRequest('clipboard:writeText', z.tuple([z.string()]), (_event, text) => clipboard.writeText(text), {
    from,
  });
  handlePageRequest(
    'clipboard:write',
    z.tuple([z.object({ text: z.string(), html: z.string() })]),
    (_event, { text, html }) => clipboard.write([new ClipboardItem({ 'text/plain': text, 'text/html': html })]),
    { from },
  );
}

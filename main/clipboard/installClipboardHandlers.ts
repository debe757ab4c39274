/*
 * Answers two page requests that change the clipboard, one with plain text and one with text and
 * HTML together. Each is registered with a schema for a single argument of unknown type, so the
 * callbacks check the strings themselves before they touch the clipboard.
 */
import { ClipboardItem, clipboard } from 'electron';
import { z } from 'zod';
import { fromMainPage, handlePageRequest } from '../ipc/pageMessages';

const anything = z.tuple([z.unknown()]);
const options = { from: fromMainPage };

/**
 * Lets pages write to the clipboard. They need no handler to read it, because they have the permission
 * `clipboard-read`.
 */
export function installClipboardHandlers(): void {
  handlePageRequest(
    'clipboard:writeText',
    anything,
    (_event, text) => {
      if (typeof text !== 'string') throw new Error('clipboard:writeText: text must be a string');
      return clipboard.writeText(text);
    },
    options,
  );
  handlePageRequest(
    'clipboard:write',
    anything,
    (_event, content) => {
      // Null or missing content becomes an empty object, so it ends in the error below instead of
      // a failed destructuring.
      const { text, html } = (content ?? {}) as Record<string, unknown>;
      if (typeof text !== 'string' || typeof html !== 'string') {
        throw new Error('clipboard:write: text and html must be strings');
      }
      return clipboard.write([new ClipboardItem({ 'text/plain': text, 'text/html': html })]);
    },
    options,
  );
}

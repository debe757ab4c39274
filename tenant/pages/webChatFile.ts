import { statSync } from 'node:fs';
import { extname, join, resolve } from 'node:path';
import { FilePart, Reply } from '../http/Reply';

/** Where the company's server has the chat page, as `npm run build` makes it. */
export const WEB_CHAT = '/webchat/';

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.wasm': 'application/wasm',
};

/** A file of the page for the browser; null for any other address. */
export function webChatFile({ pathname }: URL): Reply | null {
  if (!pathname.startsWith(WEB_CHAT)) return null;
  const path = join(resolve('dist/web'), pathname.slice(WEB_CHAT.length));
  const facts = statSync(path, { throwIfNoEntry: false });
  if (!facts?.isFile()) return null;
  return new Reply(200, new FilePart(path, 0, facts.size - 1), {
    'content-type': types[extname(path)] ?? 'application/octet-stream',
    'cache-control': pathname.includes('/assets/') ? 'max-age=31536000, immutable' : 'no-cache',
  });
}

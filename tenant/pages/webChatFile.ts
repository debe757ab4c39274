import { statSync } from 'node:fs';
import { extname, join, resolve } from 'node:path';
import { FilePart, Reply } from '../http/Reply';

/** Path of the web version of the chat, which `npm run build` creates. */
export const WEB_CHAT = '/webchat/';

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.wasm': 'application/wasm',
};

/** Returns a file of the chat's web version. Null for any other URL. */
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

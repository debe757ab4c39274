// @ts-check
import { once } from 'node:events';
import { mkdirSync, rmSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { join, relative } from 'node:path';
import { root } from './machine.mjs';

/**
 * Returns a relative path, because the system limits the length of socket paths. Windows uses named pipes instead.
 * @param {string} name
 */
function addressOf(name) {
  const file = join(root, '.cache', `${name.replace(/[^\w.-]/g, '-')}.sock`);
  return process.platform === 'win32' ? join('\\\\.\\pipe', file) : relative(process.cwd(), file);
}

/** True when a process that was started from this folder holds the name. @param {string} name */
export async function isClaimed(name) {
  const asking = connect(addressOf(name));
  try {
    await once(asking, 'connect');
    return true;
  } catch {
    return false;
  } finally {
    asking.destroy();
  }
}

/**
 * Reserves a name until this process ends, even by a crash. False when another process holds it.
 * @param {string} name
 */
export async function claim(name) {
  if (await isClaimed(name)) return false;
  mkdirSync(join(root, '.cache'), { recursive: true });
  const address = addressOf(name);
  // A process that was killed leaves its socket.
  if (process.platform !== 'win32') rmSync(address, { force: true });
  const server = createServer((asking) => void asking.on('error', () => {}).end()).unref();
  server.listen(address);
  // If the file system doesn't support sockets, starts can't be told apart and each one counts as the first.
  await once(server, 'listening').catch(() => {});
  return true;
}

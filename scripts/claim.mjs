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

/**
 * True when a running process has reserved this name with `claim`. Each clone of the project has its own names.
 * @param {string} name
 */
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
 * Reserves a name until this process ends or crashes. False when another process has reserved it.
 * @param {string} name
 */
export async function claim(name) {
  if (await isClaimed(name)) return false;
  mkdirSync(join(root, '.cache'), { recursive: true });
  const address = addressOf(name);
  // A process that was killed leaves its socket file, which would block the new socket.
  if (process.platform !== 'win32') rmSync(address, { force: true });
  const server = createServer((asking) => void asking.on('error', () => {}).end()).unref();
  server.listen(address);
  // Fails if the file system doesn't support sockets. `npm start` then doesn't notice a client that is already running.
  await once(server, 'listening').catch(() => {});
  return true;
}

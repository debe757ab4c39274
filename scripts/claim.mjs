// @ts-check
import { once } from 'node:events';
import { mkdirSync, rmSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { join, relative } from 'node:path';
import { root } from './machine.mjs';

/** The system takes short socket paths only, and on Windows names in place of them. @param {string} name */
function addressOf(name) {
  const file = join(root, '.cache', `${name.replace(/[^\w.-]/g, '-')}.sock`);
  return process.platform === 'win32' ? join('\\\\.\\pipe', file) : relative(process.cwd(), file);
}

/** Whether a process of this folder holds the name. @param {string} name */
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
 * Takes a name for as long as this process lives, however it ends. False when another one holds it.
 * @param {string} name
 */
export async function claim(name) {
  if (await isClaimed(name)) return false;
  mkdirSync(join(root, '.cache'), { recursive: true });
  const address = addressOf(name);
  // Left by a process that was killed.
  if (process.platform !== 'win32') rmSync(address, { force: true });
  const server = createServer((asking) => void asking.on('error', () => {}).end()).unref();
  server.listen(address);
  // A file system without sockets can't tell one start from another: there each is the first.
  await once(server, 'listening').catch(() => {});
  return true;
}

// @ts-check
import { spawn } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const RESPONSE_TIMEOUT_MS = 5000;

/** @type {string | undefined} */
let keyFile;

/**
 * Creates a key for virtual displays. Without a key, every user of this machine could watch the display and type into
 * it. Programs that this process starts get the key through `XAUTHORITY`.
 */
function displayKey() {
  if (keyFile) return keyFile;
  const folder = mkdtempSync(join(tmpdir(), 'display-'));
  process.once('exit', () => rmSync(folder, { recursive: true, force: true }));
  const anyAddress = Buffer.from([0xff, 0xff]);
  const fields = ['', '', 'MIT-MAGIC-COOKIE-1', randomBytes(16)].flatMap((field) => {
    const value = Buffer.from(field);
    return [Buffer.from([0, value.length]), value];
  });
  keyFile = join(folder, 'key');
  writeFileSync(keyFile, Buffer.concat([anyAddress, ...fields]), { mode: 0o600 });
  process.env.XAUTHORITY = keyFile;
  return keyFile;
}

/**
 * Shell command that runs a virtual display. The display ends when the command's input closes, for example because this
 * process has crashed. Ctrl+C doesn't end the display, because the client still needs it while quitting.
 */
const serverCommand = 'Xvfb -displayfd 3 "$@" & exec 3>&-; read end; kill $!; wait';

/** False when `DISPLAY` names a display that doesn't respond. */
export async function displayResponds() {
  if (process.platform !== 'linux' || !process.env.DISPLAY) return true;
  const { default: x11 } = await import('x11');
  const responded = new Promise((resolve) => {
    setTimeout(() => resolve(false), RESPONSE_TIMEOUT_MS).unref();
    const opening = x11.createClient((error, display) => {
      resolve(!error);
      display?.client.terminate();
    });
    opening.on('error', () => resolve(false));
  });
  // `createClient` throws an error if the name of the display is invalid.
  return responded.catch(() => false);
}

/**
 * Starts a virtual X display with a window manager. Xvfb picks a free number, so that several can run at once.
 * @param {{ size?: string }} [options]
 * @returns {Promise<{ display: string, stop: () => void }>}
 */
export async function startVirtualDisplay({ size = '1440x900' } = {}) {
  const switches = ['-screen', '0', `${size}x24`, '-nolisten', 'tcp', '-auth', displayKey(), '-noreset'];
  const server = spawn('sh', ['-c', serverCommand, 'sh', ...switches], {
    detached: true,
    stdio: ['pipe', 'ignore', 'ignore', 'pipe'],
  });
  const numberPipe = /** @type {import('node:stream').Readable} */ (server.stdio[3]);
  const [number] = await Promise.race([
    once(numberPipe, 'data'),
    once(numberPipe, 'end').then(() => Promise.reject(new Error('Xvfb did not start.'))),
  ]);
  const display = `:${String(number).trim()}`;
  // Waits until the window manager is ready, because it may miss windows that are shown earlier.
  const manager = spawn('openbox', ['--sm-disable', '--startup', 'echo ready'], {
    detached: true,
    env: { ...process.env, DISPLAY: display },
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  await once(manager.stdout, 'data');
  // The window manager ends with its display, so only the display must be stopped.
  return { display, stop: () => void server.stdin.end() };
}

// @ts-check
import { spawn } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const LONGEST_ANSWER_MS = 5000;

/** @type {string | undefined} */
let keyFile;

/**
 * Without a key everybody on the machine could watch a display and type into it. This process and the programs that it
 * starts know the key of its displays by the usual variable.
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
 * Ends with its input, so whenever we do. It has a process group of its own: Ctrl+C must not take the display away from a
 * client that is still ending.
 */
const serverCommand = 'Xvfb -displayfd 3 "$@" & exec 3>&-; read end; kill $!; wait';

/** Whether the display that the environment names can be drawn on. */
export async function displayAnswers() {
  if (process.platform !== 'linux' || !process.env.DISPLAY) return true;
  const { default: x11 } = await import('x11');
  const answers = new Promise((resolve) => {
    setTimeout(() => resolve(false), LONGEST_ANSWER_MS).unref();
    const opening = x11.createClient((error, display) => {
      resolve(!error);
      display?.client.terminate();
    });
    opening.on('error', () => resolve(false));
  });
  // What isn't even the name of a display is thrown.
  return answers.catch(() => false);
}

/**
 * A virtual X display with a window manager. Xvfb itself picks a free number, so that many can run side by side.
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
  // A window that is shown before the window manager has started may be forgotten: it says itself when it has.
  const manager = spawn('openbox', ['--sm-disable', '--startup', 'echo ready'], {
    detached: true,
    env: { ...process.env, DISPLAY: display },
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  await once(manager.stdout, 'data');
  // The window manager ends with its display.
  return { display, stop: () => void server.stdin.end() };
}

// @ts-check
import { spawn } from 'node:child_process';
import { once } from 'node:events';

/**
 * A virtual X display with a window manager. Xvfb itself picks a free number, so that many can run side by side.
 * @param {{ size?: string }} [options]
 * @returns {Promise<{ display: string, stop: () => void }>}
 */
export async function startVirtualDisplay({ size = '1440x900' } = {}) {
  const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', `${size}x24`, '-nolisten', 'tcp', '-noreset'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const numberPipe = /** @type {import('node:stream').Readable} */ (server.stdio[3]);
  const [number] = await Promise.race([
    once(numberPipe, 'data'),
    once(server, 'exit').then(() => Promise.reject(new Error('Xvfb did not start.'))),
  ]);
  const display = `:${String(number).trim()}`;
  // A window that is shown before the window manager has started may be forgotten: it says itself when it has.
  const manager = spawn('openbox', ['--sm-disable', '--startup', 'echo ready'], {
    env: { ...process.env, DISPLAY: display },
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  await once(manager.stdout, 'data');
  return {
    display,
    stop() {
      manager.kill();
      server.kill();
    },
  };
}

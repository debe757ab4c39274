import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { disconnectX11 } from './connectX11';

/** An X server with a window manager for one test file. */
export async function startTestDisplay(): Promise<{ display: string; stop: () => Promise<void> }> {
  const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1000x700x24', '-nolisten', 'tcp', '-noreset'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const [number] = await once(server.stdio[3] as NodeJS.ReadableStream, 'data');
  const display = `:${String(number).trim()}`;
  process.env.DISPLAY = display;
  const manager: ChildProcess = spawn('openbox', ['--sm-disable'], { env: process.env, stdio: 'ignore' });
  return {
    display,
    async stop() {
      await disconnectX11();
      manager.kill();
      server.kill();
      await once(server, 'exit');
    },
  };
}

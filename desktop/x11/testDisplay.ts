import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { describe, vi } from 'vitest';
import x11, { type XClient } from 'x11';
import { connectX11, disconnectX11 } from './connectX11';

function isInstalled(program: string): boolean {
  try {
    execFileSync('which', [program]);
    return true;
  } catch {
    return false;
  }
}

/**
 * Like `describe`, for tests that need an X server. If a tool is missing, the tests are skipped and the title names the
 * tool.
 */
export function describeWithDisplay(name: string, tests: () => void, tools: string[] = []): void {
  const needed = ['Xvfb', 'openbox', 'xprop', 'xwininfo', 'xdotool', ...tools];
  const missing = needed.filter((tool) => !isInstalled(tool));
  if (missing.length === 0) describe(name, tests);
  else describe.skip(`${name} (needs ${missing.join(', ')})`, tests);
}

/** Repeats a check until it passes, because other processes need time. */
export const eventually = <Result>(check: () => Result | Promise<Result>): Promise<Result> =>
  vi.waitFor(check, { interval: 20 });

/** Starts an X server and a window manager for one test file. */
export async function startTestDisplay() {
  // The X server ends when its input closes. This happens even if the test process is killed.
  const command = 'Xvfb -displayfd 3 -screen 0 1000x700x24 -nolisten tcp -noreset & read end; kill $!; wait';
  const server = spawn('sh', ['-c', command], { stdio: ['pipe', 'ignore', 'ignore', 'pipe'] });
  const [number] = await once(server.stdio[3] as NodeJS.ReadableStream, 'data');
  const display = `:${String(number).trim()}`;
  process.env.DISPLAY = display;
  const connection = await connectX11();
  // Waits until the window manager is ready. It might ignore windows that are shown while it is still starting.
  const sayReady = 'xprop -root -f TEST_READY 8s -set TEST_READY yes';
  const options = { env: process.env, stdio: 'ignore' } as const;
  const manager = spawn('openbox', ['--sm-disable', '--startup', sayReady], options);
  while (!connection?.propertyNow(connection.root, 'TEST_READY')) {
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
  return {
    display,
    manager,
    /** Ends only the X server, as a crash would. */
    kill: () => server.stdin?.end(),
    async stop() {
      await disconnectX11();
      server.stdin?.end();
      if (server.exitCode === null) await once(server, 'exit');
    },
  };
}

export interface TestProgram {
  client: XClient;
  /** Opens a window filled with one colour, and returns its ID. */
  open(title: string, colour: number, x?: number, y?: number): number;
  stop(): void;
}

/** Connects to the X server as a separate program. Tests use its windows in place of Chromium's. */
export function startTestProgram(display: string): Promise<TestProgram> {
  return new Promise((resolve, reject) => {
    x11.createClient({ display }, (error, { client, screen: [first] }) => {
      if (error) return reject(error);
      client.on('error', () => {});
      client.atoms = { ...client.atoms };
      client.InternAtom(false, '_NET_WM_NAME', (_problem, name) =>
        resolve({
          client,
          open(title, colour, x = 50, y = 60) {
            const window = client.AllocID();
            const look = { backgroundPixel: colour, eventMask: 0 };
            client.CreateWindow(window, first?.root ?? 0, x, y, 300, 200, 0, 0, 0, 0, look);
            client.ChangeProperty(0, window, name, 31, 8, title);
            client.MapWindow(window);
            return window;
          },
          stop: () => client.terminate(),
        }),
      );
    });
  });
}

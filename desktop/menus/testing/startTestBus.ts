import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { type MessageBus, sessionBus } from 'dbus-next';
import { describe } from 'vitest';

/**
 * Like `describe`, for tests that need a session bus. If `dbus-daemon` isn't installed, the tests are skipped and the
 * title says so.
 */
export function describeWithBus(name: string, tests: () => void): void {
  const isMissing = spawnSync('dbus-daemon', ['--version']).error !== undefined;
  if (isMissing) describe.skip(`${name} (needs dbus-daemon)`, tests);
  else describe(name, tests);
}

/** Starts a session bus for one test file. `connect` opens a connection for a fake desktop service. */
export async function startTestBus() {
  const daemon = spawn('dbus-daemon', ['--session', '--nofork', '--nopidfile', '--print-address=3'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const [address] = await once(daemon.stdio[3] as NodeJS.ReadableStream, 'data');
  process.env.DBUS_SESSION_BUS_ADDRESS = String(address).trim();
  const opened: MessageBus[] = [];
  return {
    connect(): MessageBus {
      const bus = sessionBus();
      bus.on('error', () => {});
      opened.push(bus);
      return bus;
    },
    async stop(): Promise<void> {
      for (const bus of opened) bus.disconnect();
      daemon.kill();
      await once(daemon, 'exit');
    },
  };
}

export type TestBus = Awaited<ReturnType<typeof startTestBus>>;

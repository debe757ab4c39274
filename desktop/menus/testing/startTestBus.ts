import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { type MessageBus, sessionBus } from 'dbus-next';
import { describe } from 'vitest';

/** Tests that need a session bus; where its program is missing the name says so. */
export function describeWithBus(name: string, tests: () => void): void {
  const isMissing = spawnSync('dbus-daemon', ['--version']).error !== undefined;
  if (isMissing) describe.skip(`${name} (needs dbus-daemon)`, tests);
  else describe(name, tests);
}

/** A session bus for one test file, with connections for the desktop's side. */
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

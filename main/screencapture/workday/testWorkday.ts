import { Blob as PlainBlob } from 'node:buffer';
import { IDBFactory } from 'fake-indexeddb';
import { vi } from 'vitest';
import { Chance } from '../../../tenant/demoData/chance';
import { TestChecks } from './testChecks';
import { TestComputer } from './testComputer';
import { TestServer } from './testServer';
import { TestSteps } from './testSteps';

/** Empties the browser's storage, and replaces what doesn't work with `fake-indexeddb` or fake timers. */
function replaceBrowser(): void {
  vi.stubGlobal('indexedDB', new IDBFactory());
  // `fake-indexeddb` can't store the `Blob` of jsdom, so the one of Node.js replaces it.
  vi.stubGlobal('Blob', PlainBlob);
  vi.stubGlobal('Uint8Array', Object.getPrototypeOf(Buffer));
  localStorage.clear();
  localStorage.setItem('capture-copy-to-clipboard', 'false');
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => {
    const end = new AbortController();
    setTimeout(() => end.abort(new DOMException('The operation timed out.', 'TimeoutError')), ms);
    return end.signal;
  });
}

/** Plays between 8 and 32 random steps. */
async function playSteps(chance: Chance, computer: TestComputer, steps: TestSteps): Promise<void> {
  const choices = steps.all.flatMap((step) => Array.from({ length: step[0] }, () => step));
  const count = 8 + chance.below(25);
  for (let index = 0; index < count; index += 1) {
    const [, name, run] = chance.pick(choices);
    computer.log(`${index} ${name}`);
    computer.agrees = chance.next() < 0.3;
    await run();
    if (chance.next() < 0.6) {
      await computer.pass(chance.below(chance.pick([300, 3000, 15_000])));
      if (!computer.client.run.isOver) computer.fresh = [];
    }
    while (computer.client.run.isOver) await computer.start();
  }
}

/**
 * Simulates a day on which two people share a computer, with random crashes, full disks and network failures. Returns
 * everything that is wrong at the end. `TestSteps` lists what can happen, and `TestChecks` what must be true at the
 * end.
 */
export async function simulateWorkday(number: number, log: (line: string) => void = () => {}): Promise<string[]> {
  replaceBrowser();
  const chance = new Chance(number);
  const server = new TestServer(chance, log);
  const computer = new TestComputer(number, server, log);
  vi.stubEnv('HOME', computer.disk.folder);
  vi.stubGlobal('fetch', server.fetch);
  try {
    await computer.start();
    await playSteps(chance, computer, new TestSteps(chance, server, computer));
    const checks = new TestChecks(chance, server, computer);
    await checks.run();
    return checks.wrong;
  } finally {
    computer.client?.kill();
    await computer.rest();
    vi.clearAllTimers();
    // Mocks store all calls and their results, which would keep this whole simulated day in memory.
    vi.resetAllMocks();
    vi.restoreAllMocks();
    vi.unstubAllEnvs();
  }
}

/*
 * Measures the time from spawning the desktop client until its home page is visible, with 50 and
 * with 5000 stored rooms, against the start of an empty application. A client is prepared once: it
 * signs in to a mock server and stores its rooms, and then the server goes down. The timed starts
 * reuse its home folder and so find that data. `run` owns the life of one process, and its
 * callback decides what happens while the app is open.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium, type Page } from 'playwright-core';
import { it, onTestFinished } from 'vitest';
import { freePort } from '../e2e/client';
import { signIn } from '../e2e/signIn';
import { startVirtualDisplay } from '../scripts/virtualDisplay.mjs';
import type { CompanySeed } from '../tenant/CompanySeed';
import { companies } from '../tenant/seed';
import { startTenant } from '../tenant/startTenant';
import { type Comparison, compare } from './compare';

const root = fileURLToPath(new URL('..', import.meta.url));

interface Application {
  folder: string;
  /** Selector of the element whose appearance ends the measurement. */
  view: string;
  /**
   * Holds what the app stores, apart from the user's own profile. It must outlive a single run,
   * since later starts read from it.
   */
  home: string;
  switches: string[];
}

function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

/** Starts an app, calls `use`, and ends the app. */
async function run<Result>(
  { folder, home, switches }: Application,
  use: (page: Page, times: { started: number; shown: number }) => Promise<Result>,
): Promise<Result> {
  const debugPort = await freePort();
  // Wall-clock time, because it is compared with a paint time that comes from another process.
  const started = Date.now();
  const program = spawn(
    process.execPath,
    ['dist/desktop/launch.js', folder, `--remote-debugging-port=${debugPort}`, ...switches],
    {
      cwd: root,
      env: { ...process.env, HOME: home, XDG_CONFIG_HOME: join(home, '.config'), XDG_DATA_HOME: join(home, '.data') },
      stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
    },
  );
  // Created before anything is awaited, so that an early exit isn't missed. The cleanup below
  // awaits the same promise, which also works if the program has already ended.
  const ended = once(program, 'exit');
  try {
    // The app's first message over the `ipc` channel shows that it is ready. If the program exits
    // first, the race fails instead of waiting forever.
    await Promise.race([once(program, 'message'), ended.then(() => Promise.reject(new Error(`${folder} ended.`)))]);
    const shown = Date.now();
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${debugPort}`);
    const pages = browser.contexts().flatMap((context) => context.pages());
    const page = pages.find((each) => each.url().includes('app.html'));
    if (!page) throw new Error(`${folder} shows no page.`);
    return await use(page, { started, shown });
  } finally {
    program.kill();
    // Waits until the process is really gone, so that the next start with the same home folder
    // doesn't overlap with it.
    await ended;
  }
}

/** Runs in the page. Returns the time at which the browser first painted the view. */
const paintedAt = (view: string) =>
  new Promise<number>((resolve) => {
    // The view may be painted before this code is connected. `buffered` also delivers the entries
    // from before the observer existed.
    new PerformanceObserver((list) => {
      const paints = list.getEntries() as Array<PerformanceEntry & { element: Element | null }>;
      const first = paints.find(({ element }) => element?.closest(view));
      // `startTime` counts from the page's `timeOrigin`. Their sum is a wall-clock time, like
      // `Date.now()`.
      if (first) resolve(performance.timeOrigin + first.startTime);
    }).observe({ type: 'largest-contentful-paint', buffered: true });
  });

/** Returns the milliseconds from the start of the program until the view is visible. */
const timeStart = (application: Application): Promise<number> =>
  run(application, async (page, { started, shown }) => {
    const painted = await page.evaluate(paintedAt, application.view);
    // The later of the two moments counts. With a start at 1000, a paint at 1800 and the app's
    // message at 1950, the result is 950.
    return Math.max(painted, shown) - started;
  });

/** Returns a client that finds a signed-in user and stored rooms when it starts. */
async function signedInClient(rooms: number): Promise<Application> {
  const [company] = companies as [CompanySeed];
  const members = Object.keys(company.people).slice(0, 3);
  const messages = [{ from: members[0] ?? '', ago: '2h', text: 'Hello' }];
  const names = Array.from({ length: rooms }, (_, index) => `Room ${index + 1}`);
  const seed = [{ ...company, rooms: names.map((name) => ({ kind: 'group' as const, name, members, messages })) }];
  const tenant = await startTenant({ cacheFolder: newFolder(), seed });
  onTestFinished(() => tenant.stop());
  const switches = [
    `--ignore-certificate-errors-spki-list=${tenant.spkiHash}`,
    `--host-resolver-rules=MAP *.discovery.example 127.0.0.1:${tenant.port}`,
  ];
  const client = { folder: '.', view: '.home-page', home: newFolder(), switches };
  await run(client, async (page) => {
    await signIn(page, tenant);
    // If the client were ended before its chats are in the local storage, the next start would
    // have nothing to show.
    await page.waitForFunction(() => localStorage.getItem('chatsById'));
  });
  // The mock server is stopped, so that the next start shows the stored data.
  await tenant.control.goDown({ kind: 'refused' });
  return client;
}

it.runIf(process.platform === 'linux')('measures how long the client takes to start', async () => {
  const { display, stop } = await startVirtualDisplay();
  onTestFinished(stop);
  // `run` copies the environment when it spawns a program, so this must be set before the first
  // start.
  process.env.DISPLAY = display;
  const empty = { folder: 'bench/emptyApplication', view: 'body', home: newFolder(), switches: [] };
  const comparisons: Comparison[] = [];
  for (const rooms of [50, 5000]) {
    // Sign-in and the first start happen here, before `compare` runs, and so are not measured.
    const client = await signedInClient(rooms);
    comparisons.push({
      name: `start to the home page, ${rooms.toLocaleString('en')} rooms`,
      unit: 'ms',
      floorName: 'to an empty page',
      measure: () => timeStart(client),
      measureFloor: () => timeStart(empty),
    });
  }
  for (const line of await compare(comparisons, 5)) console.log(line);
});

/*
 * Builds the desktop code once, then checks how the app starts, quits, relaunches and shares its
 * user-data folder between launches. Most tests spawn Node processes and follow them through their
 * output: `says` waits until a text has appeared, which tells the test when to send the next
 * signal or launch, and `ended` gives all lines at the end. One test instead drives
 * `ApplicationLifecycle` inside the test process, with fake timers and a mocked `process.exit`.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, readdirSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'vite';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { setWindowLifecycle } from '../lifecycle';
import { ApplicationLifecycle } from './ApplicationLifecycle';

const root = fileURLToPath(new URL('../..', import.meta.url));
const fixture = fileURLToPath(new URL('./fixtures', import.meta.url));
const built = join(root, 'node_modules/.cache/life-test');
let userData = '';
const started: ChildProcess[] = [];

/** Most of these tests run real processes, because locks and signals can't be tested otherwise. */
beforeAll(async () => {
  await build({
    configFile: false,
    logLevel: 'error',
    root,
    ssr: { external: true },
    build: {
      ssr: true,
      outDir: built,
      emptyOutDir: true,
      target: 'node20',
      rolldownOptions: { input: { index: 'desktop/index.ts', launch: 'desktop/launch.ts' } },
    },
  });
});

beforeEach(() => {
  // A new folder for each test keeps the `instance.sock` of one test from being found by the next.
  userData = mkdtempSync(join(tmpdir(), 'life-'));
});
afterEach(() => {
  // `splice(0)` empties the list as it returns the children, so no later test kills them again.
  for (const child of started.splice(0)) child.kill('SIGKILL');
});

function launch(...values: string[]) {
  const env = { ...process.env, TEST_USER_DATA: userData, DBUS_SESSION_BUS_ADDRESS: '', DISPLAY: '' };
  // The working folder is `userData`, which is why the second-launch test expects that path in the
  // message.
  const child = spawn(process.execPath, [join(built, 'launch.js'), fixture, ...values], { env, cwd: userData });
  started.push(child);
  let output = '';
  child.stdout.on('data', (text) => {
    output += text;
  });
  child.stderr.on('data', (text) => {
    output += `stderr: ${text}`;
  });
  // Searches all output so far, so a text that was printed before the call counts too.
  const says = (text: string) => vi.waitFor(() => expect(output).toContain(text), { interval: 10 });
  /** Resolves with the output after the app and all processes that write to the same output have ended. */
  const ended = new Promise<string[]>((resolve) => child.on('close', () => resolve(output.trim().split('\n'))));
  return { child, says, ended };
}

it('passes a second launch to the running instance, which keeps running', async () => {
  const first = launch();
  await first.says('ready');
  const second = launch('file.png', '--remote-debugging-port=1');
  await first.says(`second-instance file.png,--remote-debugging-port=1 ${userData} fixture`);
  // The clock starts once the first instance has the message, so the start of the second process
  // isn't counted.
  const told = Date.now();
  expect(await second.ended).toEqual(['not the first']);
  // A second launch waits for up to 10 s if the first instance is quitting. Here, it must not wait.
  expect(Date.now() - told).toBeLessThan(8000);
  expect(first.child.exitCode).toBeNull();
});

it('a signal such as SIGTERM quits the app, unless a listener prevents the quit', async () => {
  const { child, says, ended } = launch('--refuse-once');
  await says('ready');
  // The listener prevents this first quit, so the app prints `before-quit` and goes on. Only the
  // SIGTERM below brings a second `before-quit` and the events after it.
  child.kill('SIGINT');
  await says('before-quit');
  child.kill('SIGTERM');
  expect(await ended).toEqual([
    'running Fixture 1.2.3 true --refuse-once',
    'will-finish-launching',
    'ready',
    'before-quit',
    'before-quit',
    'will-quit',
    'quit',
  ]);
  // The empty folder shows that a regular quit leaves no socket behind, unlike the crash tested
  // below.
  expect([child.exitCode, readdirSync(userData)]).toEqual([0, []]);
});

it('the app relaunches with the given arguments after its old process has ended', async () => {
  const { ended } = launch('--again');
  const output = await ended;
  // The lines before the first `quit` belong to the old process. The new one's `running` line must
  // come after it.
  expect(output.slice(output.indexOf('quit'))).toEqual([
    'quit',
    'running Fixture 1.2.3 true --exit',
    'will-finish-launching',
    'ready',
    'quit',
  ]);
});

it('a new launch waits while the previous instance quits', async () => {
  const first = launch('--slow-end');
  await first.says('ready');
  first.child.kill('SIGTERM');
  await first.says('quit');
  // Starts while the first process is still ending. Its `ready` shows that it became an instance
  // of its own instead of passing its arguments on.
  const next = launch();
  await next.says('ready');
  expect(await first.ended).not.toContain('second-instance');
});

it('a new launch takes the place of an instance that has crashed', async () => {
  const first = launch();
  await first.says('ready');
  first.child.kill('SIGKILL');
  await first.ended;
  // SIGKILL gives the process no chance to clean up, so its socket file stays. The next launch
  // must get past this file.
  expect(readdirSync(userData)).toEqual(['instance.sock']);
  await launch().says('ready');
});

it('reports an error in a `before-quit` listener, and still quits', async () => {
  const { child, says, ended } = launch('--fault');
  await says('ready');
  child.kill('SIGTERM');
  const output = await ended;
  expect(output.join()).toContain('a fault of the application');
  expect([child.exitCode, output.includes('will-quit'), output.includes('quit')]).toEqual([0, true, true]);
});

it('the app waits for its browser processes to end, but a second Ctrl+C after more than one second ends the app at once', () => {
  vi.useFakeTimers();
  const exit = vi.spyOn(process, 'exit').mockReturnValue(undefined as never);
  // This promise never settles, so the app keeps waiting and only a signal can lead to
  // `process.exit`.
  const endProcesses = vi.fn(() => new Promise<void>(() => {}));
  setWindowLifecycle({ prepare: async () => {}, closeAll: async () => true, endProcesses });
  const life = new ApplicationLifecycle();
  life.exit();
  // The fake clock hasn't moved since `exit()`, so this signal falls within the first second and
  // must not end the app. The next one comes 2000 ms later and does.
  life.quitOnSignal();
  expect([endProcesses.mock.calls.length, exit.mock.calls.length]).toEqual([1, 0]);
  vi.advanceTimersByTime(2000);
  life.quitOnSignal();
  expect(exit).toHaveBeenCalledTimes(1);
  vi.clearAllTimers();
  vi.useRealTimers();
  exit.mockRestore();
});

it('exits with an error when the app can’t be loaded', async () => {
  const { child, ended } = launch('--broken');
  expect([(await ended).join().includes('does not load'), child.exitCode]).toEqual([true, 1]);
});

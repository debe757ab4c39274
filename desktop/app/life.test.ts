import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'vite';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';

const root = fileURLToPath(new URL('../..', import.meta.url));
const fixture = fileURLToPath(new URL('./fixtures', import.meta.url));
const built = join(root, 'node_modules/.cache/life-test');
let userData = '';
const started: ChildProcess[] = [];

/** Real processes on the built layer: locks, signals and the order of the end can't be told otherwise. */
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
}, 30_000);

beforeEach(() => {
  userData = mkdtempSync(join(tmpdir(), 'life-'));
});
afterEach(() => {
  for (const process of started.splice(0)) process.kill('SIGKILL');
  rmSync(userData, { recursive: true, force: true });
});

function launch(...values: string[]) {
  const env = { ...process.env, TEST_USER_DATA: userData, DBUS_SESSION_BUS_ADDRESS: '' };
  const child = spawn(process.execPath, [join(built, 'launch.js'), fixture, ...values], { env, cwd: userData });
  started.push(child);
  let output = '';
  child.stdout.on('data', (text) => {
    output += text;
  });
  child.stderr.on('data', (text) => {
    output += `stderr: ${text}`;
  });
  const says = (text: string) => vi.waitFor(() => expect(output).toContain(text), { timeout: 5000, interval: 10 });
  const ended = new Promise<string[]>((resolve) => child.on('exit', () => resolve(output.trim().split('\n'))));
  return { child, says, ended };
}

it('hands a second launch to the running instance, which goes on', async () => {
  const first = launch('--stay');
  await first.says('ready');
  const second = launch('file.png', '--remote-debugging-port=1');
  expect(await second.ended).toEqual(expect.arrayContaining(['not the first', 'quit']));
  await first.says(`second-instance file.png ${userData}`);
});

it('ends in order on a signal, unless a listener refuses', async () => {
  const { child, says, ended } = launch('--stay');
  await says('ready');
  child.kill('SIGINT');
  await says('before-quit');
  child.kill('SIGTERM');
  expect(await ended).toEqual([
    'running Fixture 1.2.3 --stay',
    'will-finish-launching',
    'ready',
    'before-quit',
    'before-quit',
    'will-quit',
    'quit',
  ]);
  expect(readdirSync(userData)).toEqual([]);
});

it('takes the lock of an instance that has crashed', async () => {
  const first = launch();
  await first.says('ready');
  first.child.kill('SIGKILL');
  await first.ended;
  expect(existsSync(join(userData, 'SingletonLock'))).toBe(true);
  await launch().says('ready');
});

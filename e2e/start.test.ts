/*
 * Runs the start script twice with the same temporary home folder and company. The first run must
 * stay alive while the second ends with code 1 and leaves the built file untouched.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { expect, onTestFinished, test } from 'vitest';

const root = fileURLToPath(new URL('..', import.meta.url));

test('a second `npm start` reports that a client is already running, and doesn’t build it again', async () => {
  const home = mkdtempSync(join(tmpdir(), 'home-'));
  const env = { ...process.env, HOME: home, XDG_CONFIG_HOME: join(home, '.config') };
  // Collects standard output and errors in one string. The "close" event comes after both streams
  // have ended, so told() is complete once ended has resolved.
  const start = (...options: string[]) => {
    const program = spawn(process.execPath, ['scripts/start.mjs', '--tenant=nobody.invalid', ...options], {
      cwd: root,
      env,
    });
    let told = '';
    for (const output of [program.stdout, program.stderr]) output.on('data', (text) => (told += text));
    return { program, ended: once(program, 'close'), told: () => told };
  };
  // This run doesn't build, so dist/main.js must already exist. Otherwise, reading its time below
  // throws.
  const first = start('--no-build');
  onTestFinished(async () => {
    first.program.kill('SIGINT');
    await first.ended;
  });
  await expect.poll(first.told, { timeout: 60_000 }).toContain('ready');
  const builtAt = () => statSync(join(root, 'dist/main.js')).mtimeMs;
  const before = builtAt();
  const second = start();
  // The promise resolves to the arguments of the "close" event, and the first of them is the exit
  // code.
  expect((await second.ended)[0]).toBe(1);
  expect(second.told()).toMatch(/^A client is already running here\./);
  expect(builtAt()).toBe(before);
  // The exit code is null as long as the process hasn't exited.
  expect(first.program.exitCode).toBeNull();
  // Each clone of the project and each company has its own folder for the client's data.
  expect(readdirSync(env.XDG_CONFIG_HOME)).toContainEqual(expect.stringMatching(/-nobody\.invalid$/));
});

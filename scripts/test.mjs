// @ts-check
/** `npm test`: installs what is missing, then runs types, lint, unit and end-to-end tests. Ends with one plain line. */
import { spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ensurePackages, ensurePrograms, root } from './machine.mjs';

const reports = mkdtempSync(join(tmpdir(), 'test-reports-'));
const total = { passed: 0, failed: 0 };

/** Runs a program of the packages; answers whether it succeeded. @param {string} name @param {string[]} args */
function run(name, args) {
  const program = join(root, 'node_modules/.bin', name);
  return succeeds(spawn(program, args, { cwd: root, stdio: 'inherit', shell: process.platform === 'win32' }));
}

/** @param {string} name */
const runScript = (name) => succeeds(spawn(process.execPath, [join(root, 'scripts', name)], { stdio: 'inherit' }));

/** @param {import('node:child_process').ChildProcess} child @returns {Promise<boolean>} */
const succeeds = (child) => new Promise((resolve) => child.once('exit', (code) => resolve(code === 0)));

/** @param {string} title @param {Promise<boolean>} result */
async function check(title, result) {
  const hasPassed = await result;
  console.log(`${title}: ${hasPassed ? 'passed' : 'FAILED'}`);
  total[hasPassed ? 'passed' : 'failed'] += 1;
}

/** @param {string} title @param {string[]} args */
async function runTests(title, args) {
  const report = join(reports, `${title}.json`);
  const reporters = [
    '--reporter=default',
    '--reporter=./scripts/secondTries.mjs',
    '--reporter=json',
    `--outputFile.json=${report}`,
  ];
  const hasPassed = await run('vitest', ['run', ...args, ...reporters]);
  const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, 'utf8'));
  total.passed += numPassedTests;
  // A file that can't even be loaded has no tests to count.
  total.failed += numFailedTests || Number(!hasPassed);
}

ensurePackages();
ensurePrograms({ display: true, tests: true });
await Promise.all([
  check('types', run('tsc', ['-p', '.'])),
  check('lint', run('biome', ['ci', '.'])),
  check('imports', runScript('checkImports.mjs')),
]);
await runTests('unit', []);
await import('./build.mjs');
await runTests('e2e', ['--config', 'vitest.e2e.config.ts']);
rmSync(reports, { recursive: true, force: true });
console.log(`${total.passed} passed, ${total.failed} failed`);
process.exit(total.failed === 0 ? 0 : 1);

// @ts-check
/**
 * `npm test`: installs missing programs, then checks types, lint, imports and the build for installers, and runs the
 * unit and end-to-end tests. At the end, lists everything that has failed and prints a summary.
 */
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { ensurePackages, ensurePrograms, readOptions, root } from './machine.mjs';

// Rejects arguments. Someone who passes the name of a test would otherwise have to wait for all tests.
readOptions({});

const reports = mkdtempSync(join(tmpdir(), 'test-reports-'));
let passed = 0;
/** @type {string[]} */
const failures = [];

/**
 * Runs a program from the installed packages. Resolves with true when it succeeds.
 * @param {string} name
 * @param {string[]} args
 */
function run(name, args) {
  const program = join(root, 'node_modules/.bin', name);
  return succeeds(spawn(program, args, { cwd: root, stdio: 'inherit', shell: process.platform === 'win32' }));
}

/** @param {string} name @param {string[]} args */
const runScript = (name, ...args) =>
  succeeds(spawn(process.execPath, [join(root, 'scripts', name), ...args], { stdio: 'inherit' }));

/** @param {import('node:child_process').ChildProcess} child @returns {Promise<boolean>} */
const succeeds = (child) => new Promise((resolve) => child.once('exit', (code) => resolve(code === 0)));

/** @param {string} title @param {Promise<boolean>} result */
async function check(title, result) {
  const hasPassed = await result;
  console.log(`${title}: ${hasPassed ? 'passed' : 'FAILED'}`);
  if (hasPassed) passed += 1;
  else failures.push(title);
  return hasPassed;
}

/** @param {string} file @param {any} otherwise The result if the tests ended before they wrote the file. */
const readReport = (file, otherwise) => (existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : otherwise);

/** @param {string} title @param {string[]} args */
async function runTests(title, args) {
  const report = join(reports, `${title}.json`);
  const reporters = [
    '--reporter=default',
    '--reporter=./scripts/flakyTests.mjs',
    '--reporter=json',
    `--outputFile.json=${report}`,
  ];
  process.env.ERRORS_FILE = join(reports, `${title}-errors.json`);
  const hasPassed = await run('vitest', ['run', ...args, ...reporters]);
  const { testResults = [] } = readReport(report, {});
  const before = failures.length;
  for (const { name, status, assertionResults } of testResults) {
    const file = relative(root, name);
    const failed = assertionResults.filter((/** @type {{ status: string }} */ test) => test.status === 'failed');
    passed += assertionResults.filter((/** @type {{ status: string }} */ test) => test.status === 'passed').length;
    for (const { fullName } of failed) failures.push(`${file}: ${fullName}`);
    // A test file that can't be loaded reports no failed tests, so the file itself is listed.
    if (status === 'failed' && failed.length === 0) failures.push(file);
  }
  failures.push(...readReport(process.env.ERRORS_FILE, []));
  if (!hasPassed && failures.length === before) failures.push(`${title} tests, see above`);
}

ensurePackages();
ensurePrograms({ display: true, tests: true });
await Promise.all([
  check('types', run('tsc', ['-p', '.'])),
  check('lint', run('biome', ['ci', '.'])),
  check('imports', runScript('checkImports.mjs')),
  // This rule is not in biome.json, because checking a single file would then take seconds.
  check('import cycles', run('biome', ['lint', '--only=suspicious/noImportCycles', '--error-on-warnings', '.'])),
  // The end-to-end tests run another build, which would not show that the one for installers is broken.
  check('installer build', runScript('build.mjs', '--package')),
]);
await runTests('unit', []);
const building = import('./build.mjs').then(
  () => true,
  (error) => console.error(error),
);
if (await check('build', building.then(Boolean))) await runTests('e2e', ['--config', 'vitest.e2e.config.ts']);
rmSync(reports, { recursive: true, force: true });
for (const failure of failures) console.log(`failed: ${failure}`);
console.log(`${passed} passed, ${failures.length} failed`);
process.exit(failures.length === 0 ? 0 : 1);

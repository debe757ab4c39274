// @ts-check
/**
 * `npm run bench`: installs missing programs, builds the client, and prints how long common actions take. Next to each
 * time is that of a simpler version of the same task, measured in the same run.
 *
 *   --no-build    measure the existing build
 *   <name>        run only the benchmarks with this text in their file name
 */
import { ensurePackages, ensurePrograms, readOptions, root } from './machine.mjs';

const { values: options, positionals: names } = readOptions({
  allowPositionals: true,
  options: { 'no-build': { type: 'boolean' } },
});

ensurePackages();
ensurePrograms({ display: true });
if (!options['no-build']) await import('./build.mjs');

const { startVitest } = await import('vitest/node');
/** Prints only errors, because the measurements print their own lines. @type {import('vitest/node').Reporter} */
const reporter = {
  onTestRunEnd(modules, errors) {
    const failures = modules.flatMap((module) => [
      ...module.errors(),
      ...[...module.children.allTests()].flatMap((test) => test.result().errors ?? []),
    ]);
    for (const { message, stack } of [...failures, ...errors]) console.error(stack ?? message);
  },
};
const run = await startVitest('test', names, {
  config: false,
  root,
  watch: false,
  include: ['bench/**/*.bench.ts'],
  // Parallel measurements would slow each other down.
  fileParallelism: false,
  disableConsoleIntercept: true,
  testTimeout: 240_000,
  hookTimeout: 60_000,
  reporters: [reporter],
});
await run.close();

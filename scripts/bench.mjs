// @ts-check
/**
 * `npm run bench`: installs what is missing, builds, and prints how long the client takes for what people wait for. Each
 * figure stands beside its floor: the least that the same machine took for it in the same run.
 *
 *   --no-build    measure what is built
 *   <name>        measure only the files whose names hold this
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
/** Prints nothing but failures: the lines come from the measurements. @type {import('vitest/node').Reporter} */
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
  // Side by side they would measure each other.
  fileParallelism: false,
  disableConsoleIntercept: true,
  testTimeout: 240_000,
  hookTimeout: 60_000,
  reporters: [reporter],
});
await run.close();

import { readdirSync, readFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

const root = fileURLToPath(new URL('.', import.meta.url));

/** Loads the English texts as a single module. Otherwise each test file would load more than a hundred files. */
const textsInOne = {
  name: 'texts-in-one',
  enforce: 'pre' as const,
  transform(_code: string, id: string) {
    if (!id.endsWith('/lang/englishTable.ts')) return undefined;
    const folder = `${root}lang/en-US/`;
    const texts = readdirSync(folder).map((file) => JSON.parse(readFileSync(folder + file, 'utf8')));
    return `export const englishTable = JSON.parse(${JSON.stringify(JSON.stringify(Object.assign({}, ...texts)))});`;
  },
};

const pages = ['camera-bubble', 'capture-dialog', 'clips-editor', 'recording-bar', 'renderer'];
const tests = (folder: string) => `${folder}/**/*.test.{ts,tsx}`;
/**
 * Each of these test files runs in its own process. In a shared process, all windows of the test `noWordIsLost` would
 * have the same URL, and the test `ScrollStitcher` would take four times as long.
 */
const withProcess = ['aiNotepad/saving/noWordIsLost', 'screencapture/scroll/ScrollStitcher'].map(
  (name) => `renderer/${name}.test.ts`,
);

export default defineConfig({
  // The host imports `electron`. In tests and with `npm start`, this import loads the project's own implementation of
  // Electron's API.
  resolve: { alias: { electron: `${root}desktop/index.ts` } },
  plugins: [textsInOne],
  test: {
    globalSetup: './scripts/temporaryFolder.mjs',
    // Milliseconds. The limits are high because tests in real windows, such as those in `desktop/`, slow down all
    // others.
    testTimeout: 90_000,
    hookTimeout: 90_000,
    setupFiles: ['./scripts/extendWaitTimeout.mjs', './scripts/blockRemoteRequests.mjs'],
    expect: { poll: { timeout: 25_000 } },
    // On a machine with one or two cores, Vitest would use a single process. It would then open all test files on the
    // same page, where they disturb each other.
    ...(availableParallelism() <= 2 && { maxWorkers: 2 }),
    restoreMocks: true,
    silent: 'passed-only',
    // Ignores the error that occurs when a page logs something or loads code after its tests have ended.
    onUnhandledError: ({ name }) => name !== 'EnvironmentTeardownError',
    unstubGlobals: true,
    projects: [
      // These test files share processes, because starting a process takes longer than most tests. Each file still has
      // its own page and modules.
      { extends: true, test: { name: 'pages', include: pages.map(tests), exclude: withProcess, pool: 'vmForks' } },
      {
        extends: true,
        test: {
          name: 'programs',
          include: [
            ...withProcess,
            ...['bridge', 'common', 'desktop', 'lang', 'main', 'packages', 'tenant'].map(tests),
          ],
        },
      },
    ],
  },
});

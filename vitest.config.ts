import { readdirSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

const root = fileURLToPath(new URL('.', import.meta.url));

/** The English texts lie in many files. Each test file would ask for each of them; this gives them in one. */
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
/** A page without a process has one address for all windows that a test plays, and computes four times as slowly. */
const withProcess = ['aiNotepad/saving/noWordIsLost', 'screencapture/scroll/ScrollStitcher'].map(
  (name) => `renderer/${name}.test.ts`,
);

export default defineConfig({
  // The host imports Electron by name; in tests, as in the running client here, that is our own desktop layer.
  resolve: { alias: { electron: `${root}desktop/index.ts` } },
  plugins: [textsInOne],
  test: {
    globalSetup: './scripts/temporaryFolder.mjs',
    // Tests in real windows share the machine with all others. Only a test that fails waits so long.
    testTimeout: 90_000,
    hookTimeout: 90_000,
    setupFiles: ['./scripts/waitLonger.mjs', './scripts/stayHere.mjs'],
    expect: { poll: { timeout: 25_000 } },
    restoreMocks: true,
    silent: 'passed-only',
    // A page that prints while its file ends is cut off in its line. Nothing is tested by then.
    onUnhandledError: ({ name, message }) =>
      !(name === 'EnvironmentTeardownError' && message.includes('"onUserConsoleLog"')),
    unstubGlobals: true,
    projects: [
      // Each test file gets a page and modules of its own, but no process: starting one takes longer than most tests.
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

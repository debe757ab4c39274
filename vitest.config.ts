import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

/** The host imports Electron by name; in tests, as in the running client here, that is our own desktop layer. */
const desktopLayer = fileURLToPath(new URL('./desktop/index.ts', import.meta.url));

export default defineConfig({
  resolve: { alias: { electron: desktopLayer } },
  test: {
    globalSetup: './scripts/temporaryFolder.mjs',
    include: ['**/*.test.{ts,tsx}'],
    // Tests in real windows share the machine with all others. Only a test that fails waits so long.
    testTimeout: 90_000,
    hookTimeout: 90_000,
    setupFiles: './scripts/waitLonger.mjs',
    expect: { poll: { timeout: 25_000 } },
    exclude: ['**/node_modules/**', 'dist/**', 'e2e/**'],
    restoreMocks: true,
    silent: 'passed-only',
    unstubGlobals: true,
  },
});

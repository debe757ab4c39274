import { defineConfig } from 'vitest/config';

/** The built client in real windows. */
export default defineConfig({
  test: {
    globalSetup: './scripts/temporaryFolder.mjs',
    include: ['e2e/**/*.test.ts'],
    testTimeout: 60_000,
    hookTimeout: 30_000,
    // A second is little for a window on a busy machine.
    expect: { poll: { timeout: 10_000 } },
    // Each client has a browser of its own.
    maxWorkers: 3,
  },
});

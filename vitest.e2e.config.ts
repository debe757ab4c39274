import { defineConfig } from 'vitest/config';

/** The built client in real windows. */
export default defineConfig({
  test: {
    globalSetup: './scripts/temporaryFolder.mjs',
    include: ['e2e/**/*.test.ts'],
    // Little is slow here but a busy machine: only a test that fails waits so long.
    testTimeout: 180_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 30_000 } },
    // Each client has a browser of its own.
    maxWorkers: 3,
    // Windows, sound and other programs are the machine's. `scripts/secondTries.mjs` names what needed it.
    retry: 1,
  },
});

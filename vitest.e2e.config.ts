import { defineConfig } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

/** Starts the slow tests of meetings first. If they started last, the whole run would take longer. */
class MeetingsFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const isMeeting = ({ moduleId }: TestSpecification) => Number(/meeting/i.test(moduleId));
    return (await super.sort(files)).toSorted((one, other) => isMeeting(other) - isMeeting(one));
  }
}

/** Tests the built client in real windows. */
export default defineConfig({
  test: {
    globalSetup: './scripts/temporaryFolder.mjs',
    include: ['e2e/**/*.test.ts'],
    // Milliseconds. The limit is high because tests are slow on a busy machine.
    testTimeout: 180_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 30_000 } },
    // Runs only four test files at the same time, because each client starts its own browser.
    maxWorkers: 4,
    sequence: { sequencer: MeetingsFirst },
    // Retries a failed test once, because other programs on the machine can disturb it. `scripts/flakyTests.mjs` lists
    // the tests that passed only on the second try.
    retry: 1,
  },
});

import { defineConfig } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

/** Meetings are spoken in real time: if they began last, everybody would wait for them alone. */
class MeetingsFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const isMeeting = ({ moduleId }: TestSpecification) => Number(/meeting/i.test(moduleId));
    return (await super.sort(files)).toSorted((one, other) => isMeeting(other) - isMeeting(one));
  }
}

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
    maxWorkers: 4,
    sequence: { sequencer: MeetingsFirst },
    // Windows, sound and other programs are the machine's. `scripts/secondTries.mjs` names what needed it.
    retry: 1,
  },
});

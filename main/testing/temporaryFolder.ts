import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** A folder of its own for the running test. It goes with the whole run's. */
export const temporaryFolder = (): string => mkdtempSync(join(tmpdir(), 'host-test-'));

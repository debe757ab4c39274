import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** Creates a folder for the running test. It is deleted when all tests have finished. */
export const temporaryFolder = (): string => mkdtempSync(join(tmpdir(), 'host-test-'));

// @ts-check
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/**
 * Before the tests of a run: what they leave in the folder for temporary files goes when the run ends. None need clear up
 * behind programs that may still be writing.
 */
export default function openTemporaryFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'tests-'));
  process.env.TMPDIR = folder;
  return () => rmSync(folder, { recursive: true, force: true, maxRetries: 20 });
}

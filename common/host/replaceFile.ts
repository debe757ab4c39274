import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { readdir, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { moveIntoPlace, moveIntoPlaceSync } from './moveIntoPlace';

type Content = string | Uint8Array | ((temporaryPath: string) => Promise<unknown>);

/** Somebody may be typing meanwhile. */
const SHORT_STANDSTILL_MS = 400;

let written = 0;
/** Tells what this run writes from what an earlier one has left. */
const thisRun = `.${Date.now()}-`;

/** Where a file of this path grows until it is whole. */
export function temporaryPathFor(path: string): string {
  written += 1;
  return `${path}${thisRun}${written}.tmp`;
}

/** A run that was killed while it wrote has left these. */
export async function removeLeftTemporaries(folder: string): Promise<void> {
  const names = await readdir(folder).catch(() => [] as string[]);
  const left = names.filter((name) => /\.(?:\d+-)?\d+\.tmp$/.test(name) && !name.includes(thisRun));
  for (const name of left) await rm(join(folder, name), { force: true }).catch(() => {});
}

/** The file changes only once the new content is whole on the disk: a full disk or a crash leaves what was there. */
export const replaceFile = (path: string, content: Content): Promise<void> => replaceFiles([[path, content]]);

/** None of the files changes before the new content of all of them is on the disk. */
export async function replaceFiles(changes: readonly (readonly [path: string, content: Content])[]): Promise<void> {
  const named = changes.map(([path, content]) => ({ path, content, temporary: temporaryPathFor(path) }));
  try {
    for (const { temporary, content } of named) {
      if (typeof content === 'function') await content(temporary);
      else await writeFile(temporary, content, { flush: true });
    }
    for (const { temporary, path } of named) await moveIntoPlace(temporary, path);
  } catch (error) {
    for (const { temporary } of named) await rm(temporary, { force: true }).catch(() => {});
    throw error;
  }
}

/** The same for what the application keeps for itself and nobody else may read, also while it ends. */
export function replaceFileSync(path: string, content: string): void {
  const temporary = `${path}.tmp`;
  try {
    mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
    writeFileSync(temporary, content, { mode: 0o600, flush: true });
    moveIntoPlaceSync(temporary, path, SHORT_STANDSTILL_MS);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}

import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { readdir, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { moveIntoPlace, moveIntoPlaceSync } from './moveIntoPlace';

type Content = string | Uint8Array | ((temporaryPath: string) => Promise<unknown>);

/**
 * Milliseconds for which `replaceFileSync` retries while another program holds the file. All windows freeze during this
 * time, so it must be short.
 */
const SHORT_STANDSTILL_MS = 400;

let written = 0;
/** Part of the names of temporary files. It distinguishes this run's files from those of earlier runs. */
const thisRun = `.${Date.now()}-`;

/** Returns the path at which the new version of a file is written until it is complete. */
export function temporaryPathFor(path: string): string {
  written += 1;
  return `${path}${thisRun}${written}.tmp`;
}

/** Deletes temporary files of earlier runs that were killed while writing. */
export async function removeStaleTemporaryFiles(folder: string): Promise<void> {
  const names = await readdir(folder).catch(() => [] as string[]);
  const left = names.filter((name) => /\.(?:\d+-)?\d+\.tmp$/.test(name) && !name.includes(thisRun));
  for (const name of left) await rm(join(folder, name), { force: true }).catch(() => {});
}

/**
 * Replaces a file only after the new content is completely on the disk. After a crash or on a full disk, the old
 * content remains.
 */
export const replaceFile = (path: string, content: Content): Promise<void> => replaceFiles([[path, content]]);

/** Like `replaceFile`, for several files. No file is replaced until the new content of all files is on the disk. */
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

/**
 * Writes a private file of the app, which other accounts of the computer can't read. Synchronous, so that it also works
 * while the app quits.
 */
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

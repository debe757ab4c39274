import { rename, rm, writeFile } from 'node:fs/promises';

type Content = string | Uint8Array | ((temporaryPath: string) => Promise<unknown>);

let written = 0;

/** The file changes only once the new content is whole on the disk: a full disk or a crash leaves what was there. */
export const replaceFile = (path: string, content: Content): Promise<void> => replaceFiles([[path, content]]);

/** None of the files changes before the new content of all of them is on the disk. */
export async function replaceFiles(changes: readonly (readonly [path: string, content: Content])[]): Promise<void> {
  written += 1;
  const temporaryOf = (path: string) => `${path}.${written}.tmp`;
  const named = changes.map(([path, content]) => ({ path, content, temporary: temporaryOf(path) }));
  try {
    for (const { temporary, content } of named) {
      if (typeof content === 'function') await content(temporary);
      else await writeFile(temporary, content, { flush: true });
    }
    for (const { temporary, path } of named) await rename(temporary, path);
  } catch (error) {
    for (const { temporary } of named) await rm(temporary, { force: true }).catch(() => {});
    throw error;
  }
}

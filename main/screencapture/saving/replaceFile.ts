import { rename, rm, writeFile } from 'node:fs/promises';

type Content = string | Uint8Array | ((temporaryPath: string) => Promise<unknown>);

let written = 0;

/** The file changes only once the new content is whole on the disk: a full disk or a crash leaves what was there. */
export async function replaceFile(path: string, content: Content): Promise<void> {
  written += 1;
  const temporary = `${path}.${written}.tmp`;
  try {
    if (typeof content === 'function') await content(temporary);
    else await writeFile(temporary, content, { flush: true });
    await rename(temporary, path);
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {});
    throw error;
  }
}

import { createUuid } from '../createUuid';
import { keep, openKeptDb } from './keptDb';

const keys = new WeakMap<File, string>();
const kept = new Set<string>();

/** A file has one key, in its draft as in the message that it is sent with. */
export function fileKeyOf(file: File): string {
  const key = keys.get(file) ?? createUuid();
  keys.set(file, key);
  return key;
}

/** Keeps what the files hold. To be called once a draft or message that names them is being kept. */
export function keepFiles(files: readonly File[]): void {
  for (const file of files) {
    const key = fileKeyOf(file);
    if (kept.has(key)) continue;
    kept.add(key);
    const { name, type, lastModified } = file;
    void keep((db) => db.put('files', { key, name, type, lastModified, content: file }));
  }
}

export async function readKeptFile(key: string): Promise<File | null> {
  const found = await (await openKeptDb()).get('files', key);
  if (!found) return null;
  const { content, name, type, lastModified } = found;
  const file = new File([content], name, { type, lastModified });
  keys.set(file, key);
  kept.add(key);
  return file;
}

/** Deletes the files that no draft and no message names any more. */
export const dropUnusedFiles = () =>
  keep(async (db) => {
    const change = db.transaction(['sends', 'drafts', 'files'], 'readwrite');
    const sends = await change.objectStore('sends').getAll();
    const drafts = await change.objectStore('drafts').getAll();
    const used = new Set([
      ...sends.flatMap(({ fileKeys }) => fileKeys),
      ...drafts.flatMap(({ items }) => items.map(({ fileKey }) => fileKey)),
    ]);
    const files = change.objectStore('files');
    for (const key of await files.getAllKeys()) {
      if (used.has(key)) continue;
      kept.delete(key);
      await files.delete(key);
    }
    await change.done;
  });

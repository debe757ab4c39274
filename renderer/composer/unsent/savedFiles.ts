import { createUuid } from '../createUuid';
import { changeComposerDb, openComposerDb } from './composerDb';

/** Milliseconds. On a full disk, each key press would otherwise log an error. */
const RETRY_AFTER_MS = 60_000;

const keys = new WeakMap<File, string>();
const kept = new Set<string>();

/** Returns the storage key of a file. It stays the same when the file moves from a draft to a message. */
export function fileKeyOf(file: File): string {
  const key = keys.get(file) ?? createUuid();
  keys.set(file, key);
  return key;
}

/**
 * Stores the content of files. The draft or message that contains the files must be stored first. Otherwise,
 * `dropUnusedFiles` may delete them.
 */
export function saveUnsentFiles(files: readonly File[]): void {
  for (const file of files) {
    const key = fileKeyOf(file);
    if (kept.has(key)) continue;
    kept.add(key);
    const { name, type, lastModified } = file;
    const put = changeComposerDb((db) => db.put('files', { key, name, type, lastModified, content: file }));
    void put.then((isSaved) => {
      // The next change of the draft or message after this time tries again.
      if (!isSaved) setTimeout(() => kept.delete(key), RETRY_AFTER_MS);
    });
  }
}

export async function loadSavedFile(key: string): Promise<File | null> {
  const found = await (await openComposerDb()).get('files', key);
  if (!found) return null;
  const { content, name, type, lastModified } = found;
  const file = new File([content], name, { type, lastModified });
  keys.set(file, key);
  kept.add(key);
  return file;
}

export const dropUnusedFiles = () =>
  changeComposerDb(async (db) => {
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

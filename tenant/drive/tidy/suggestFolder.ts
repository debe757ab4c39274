import { kindOf } from '../contents/fileKinds';
import type { DriveItem } from '../driveRecords';

/**
 * Names of the suggested folders: `byWord` for files whose name contains a certain word, `byKind` for images, videos
 * and sounds.
 */
const byWord: [RegExp, string][] = [
  [/invoice|receipt|bill/i, 'Invoices'],
  [/contract|agreement|offer/i, 'Contracts'],
  [/minutes|meeting|notes/i, 'Meeting notes'],
];
const byKind: Record<string, string> = { image: 'Pictures', video: 'Films', audio: 'Sounds' };

const wordsOf = (name: string) => (name.toLowerCase().match(/\p{L}{4,}/gu) ?? []).map((word) => word.replace(/s$/, ''));

export interface Place {
  folder: DriveItem | null;
  name: string;
  basis: 'names' | 'contents';
}

/** Suggests an existing or a new folder for a file, based on its name, type or text. Null when none fits. */
export function suggestFolder(file: DriveItem, text: string, folders: readonly DriveItem[]): Place | null {
  const title = file.name.toLowerCase();
  const named = folders.find((folder) => wordsOf(folder.name).some((word) => title.includes(word)));
  if (named) return { folder: named, name: named.name, basis: 'names' };
  const usual = byWord.find(([word]) => word.test(file.name))?.[1] ?? byKind[kindOf(file.name).shows];
  if (usual) return { folder: folders.find(({ name }) => name === usual) ?? null, name: usual, basis: 'names' };
  const said = text.toLowerCase();
  const meant = folders.find((folder) => wordsOf(folder.name).some((word) => said.split(word).length > 2));
  return meant ? { folder: meant, name: meant.name, basis: 'contents' } : null;
}

import { basename } from 'node:path';
import { changedAt, eventTitleOf, type NoteTexts, noteFolders, readNoteTexts } from './noteFiles';
import { withoutHeading, withoutSource } from './noteFolderName';

interface NoteFolderEntry {
  name: string;
  title: string;
  path: string;
  mtime: number;
}

/** Returns a title for a note: its first line that isn't empty. */
export function titleLineOf({ aiNotes, notes, transcript }: NoteTexts): string {
  const lines = [aiNotes, notes, transcript].flatMap((text) => text.split(/\r?\n/));
  return lines.map((line) => withoutSource(withoutHeading(line.trim())).trim()).find(Boolean) ?? '';
}

/** Returns all notes that have a title or a text. The note that was changed last comes first. */
export function listNoteFolders(root: string): NoteFolderEntry[] {
  return noteFolders(root)
    .map((path) => ({
      name: basename(path),
      title: eventTitleOf(path) || titleLineOf(readNoteTexts(path)),
      path,
      mtime: changedAt(path),
    }))
    .filter(({ title }) => title)
    .toSorted((one, other) => other.mtime - one.mtime);
}

export const findEventNoteFolder = (root: string, title: string): string | null =>
  noteFolders(root).find((folder) => eventTitleOf(folder) === title) ?? null;

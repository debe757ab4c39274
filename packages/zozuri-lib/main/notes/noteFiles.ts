import { existsSync, mkdirSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { replaceFileSync } from '../../../../common/host/replaceFile';
import { isPlainObject } from '../../../../common/isRecord';

/** The texts of a note. Each is a file in the note's folder. */
export interface NoteTexts {
  transcript: string;
  notes: string;
  aiNotes: string;
}

const files: Record<keyof NoteTexts, string> = {
  transcript: 'transcript.txt',
  notes: 'notes.txt',
  aiNotes: 'ai_notes.txt',
};
const EVENT_FILE = 'event.json';

export const noteRootIn = (documentsPath: string): string => join(documentsPath, 'zozuri');

function readText(path: string): string {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return '';
  }
}

export const readNoteTexts = (folder: string): NoteTexts => ({
  transcript: readText(join(folder, files.transcript)),
  notes: readText(join(folder, files.notes)),
  aiNotes: readText(join(folder, files.aiNotes)),
});

export function writeNoteTexts(folder: string, texts: Partial<NoteTexts>): void {
  for (const [name, text] of Object.entries(texts)) replaceFileSync(join(folder, files[name as keyof NoteTexts]), text);
}

/** Returns the data of the calendar event to which the note belongs. Empty for a note without an event. */
export function readNoteEvent(folder: string): Record<string, unknown> {
  try {
    const event: unknown = JSON.parse(readText(join(folder, EVENT_FILE)));
    return isPlainObject(event) ? event : {};
  } catch {
    return {};
  }
}

export const writeNoteEvent = (folder: string, event: object): void =>
  replaceFileSync(join(folder, EVENT_FILE), JSON.stringify(event));

export const eventTitleOf = (folder: string): string => {
  const { eventTitle } = readNoteEvent(folder);
  return typeof eventTitle === 'string' ? eventTitle : '';
};

/** Returns an unused path in the folder, so that no note overwrites another. */
export function freePath(folder: string, name: string): string {
  let path = join(folder, name);
  for (let count = 2; existsSync(path); count++) path = join(folder, `${name}_${count}`);
  return path;
}

export function makeNoteFolder(root: string, name: string): string {
  mkdirSync(root, { recursive: true });
  const folder = freePath(root, name);
  mkdirSync(folder);
  return folder;
}

/** Returns the folders of all notes, in no particular order. Empty when the root folder doesn't exist. */
export function noteFolders(root: string): string[] {
  try {
    const entries = readdirSync(root, { withFileTypes: true });
    return entries.filter((entry) => entry.isDirectory()).map(({ name }) => join(root, name));
  } catch {
    return [];
  }
}

/**
 * Returns the note folder that a page has requested. Null for any other folder, because pages may only access notes.
 */
export function noteFolderAt(root: string, given: unknown): string | null {
  if (typeof given !== 'string' || !given) return null;
  const folder = resolve(root, given);
  return dirname(folder) === resolve(root) && noteFolders(root).includes(folder) ? folder : null;
}

/** Returns the time of the last change to the note's texts. Without texts, returns the time of the folder. */
export function changedAt(folder: string): number {
  const timeOf = (path: string) => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;
  return Math.max(...Object.values(files).map((file) => timeOf(join(folder, file)))) || timeOf(folder);
}

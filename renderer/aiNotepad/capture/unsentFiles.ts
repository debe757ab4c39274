import { z } from 'zod';
import { currentAccountKey } from '../../composer/unsent/composerDb';
import { savedEntries } from '../../foundation/session/savedEntries';
import type { Id } from '../../server/endpoints/pathParts';

const UnsentFile = z.object({
  noteId: z.union([z.string(), z.number()]),
  file: z.string(),
  /** True when the upload was interrupted. */
  isCutOff: z.boolean(),
});

const { all, keep } = savedEntries('notepadFiles', UnsentFile);
const account = () => currentAccountKey() ?? '';
const nameOf = ({ name, size, lastModified }: File) => JSON.stringify([name, size, lastModified]);

/**
 * Notes whose file hasn't been uploaded yet. Stored on this device, because the server doesn't notice when an upload
 * stops.
 */
export const unsentFiles = {
  /** Returns the notes that still lack this file. There can be several, for example with different titles. */
  notesOf(file: File): Id[] {
    const name = nameOf(file);
    return all(account()).flatMap((each) => (each.file === name ? each.noteId : []));
  },
  keep: (file: File, noteId: Id, { isCutOff = false } = {}): void =>
    keep(account(), String(noteId), { noteId, file: nameOf(file), isCutOff }),
  forget: (noteId: Id): void => keep(account(), String(noteId), null),
  /** Marks all uploads as interrupted. Called when the main window starts, because no upload survives a restart. */
  cutOffAll(): void {
    for (const each of all(account())) keep(account(), String(each.noteId), { ...each, isCutOff: true });
  },
  cutOff: (): Id[] => all(account()).flatMap(({ noteId, isCutOff }) => (isCutOff ? noteId : [])),
};

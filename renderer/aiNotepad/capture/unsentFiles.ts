import { z } from 'zod';
import { keptAccount } from '../../composer/kept/keptDb';
import { keptEntries } from '../../foundation/session/keptEntries';
import type { Id } from '../../server/endpoints/pathParts';

const UnsentFile = z.object({
  noteId: z.union([z.string(), z.number()]),
  file: z.string(),
  /** True when the upload was interrupted. */
  isCutOff: z.boolean(),
});

const { all, keep } = keptEntries('notepadFiles', UnsentFile);
const account = () => keptAccount() ?? '';
const nameOf = ({ name, size, lastModified }: File) => JSON.stringify([name, size, lastModified]);

/**
 * Notes whose file hasn't been uploaded yet. The list survives a restart, because the server waits for a file
 * indefinitely.
 */
export const unsentFiles = {
  /** Returns the notes that wait for this file. There may be several. */
  notesOf(file: File): Id[] {
    const name = nameOf(file);
    return all(account()).flatMap((each) => (each.file === name ? each.noteId : []));
  },
  keep: (file: File, noteId: Id, { isCutOff = false } = {}): void =>
    keep(account(), String(noteId), { noteId, file: nameOf(file), isCutOff }),
  forget: (noteId: Id): void => keep(account(), String(noteId), null),
  /**
   * Marks all uploads as interrupted. Called when the main window starts. Only this window uploads files, so the
   * uploads of the previous run have stopped.
   */
  cutOffAll(): void {
    for (const each of all(account())) keep(account(), String(each.noteId), { ...each, isCutOff: true });
  },
  cutOff: (): Id[] => all(account()).flatMap(({ noteId, isCutOff }) => (isCutOff ? noteId : [])),
};

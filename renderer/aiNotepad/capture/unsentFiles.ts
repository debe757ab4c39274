import { z } from 'zod';
import { keptAccount } from '../../composer/kept/keptDb';
import { keptEntries } from '../../foundation/session/keptEntries';
import type { Id } from '../../server/endpoints/pathParts';

const UnsentFile = z.object({
  noteId: z.union([z.string(), z.number()]),
  /** Earlier versions have kept a note under its file. */
  file: z.string().optional(),
  /** Nobody sends it any more. */
  isCutOff: z.boolean().optional(),
});

const { read, all, keep } = keptEntries('notepadFiles', UnsentFile);
const account = () => keptAccount() ?? '';
const nameOf = ({ name, size, lastModified }: File) => JSON.stringify([name, size, lastModified]);

/** Notes whose file isn't at the server yet, which waits for it as long as it takes. They outlive the client. */
export const unsentFiles = {
  /** One file may have been chosen for several. */
  notesOf(file: File): Id[] {
    const name = nameOf(file);
    const earlier = read(account(), name);
    return [...all(account()).filter((each) => each.file === name), ...(earlier ? [earlier] : [])].map(
      ({ noteId }) => noteId,
    );
  },
  keep: (file: File, noteId: Id, { isCutOff = false } = {}): void =>
    keep(account(), String(noteId), { noteId, file: nameOf(file), isCutOff }),
  forget(file: File, noteId: Id): void {
    keep(account(), String(noteId), null);
    if (read(account(), nameOf(file))?.noteId === noteId) keep(account(), nameOf(file), null);
  },
  /** The main window starts, which sends the files: what an earlier one has begun has ended with it. */
  cutOffAll(): void {
    for (const each of all(account())) keep(account(), String(each.noteId), { ...each, isCutOff: true });
  },
  cutOff: (): Id[] => all(account()).flatMap(({ noteId, isCutOff }) => (isCutOff ? noteId : [])),
};

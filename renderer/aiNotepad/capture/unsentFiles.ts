import { z } from 'zod';
import { keptAccount } from '../../composer/kept/keptDb';
import { keptEntries } from '../../foundation/session/keptEntries';
import type { Id } from '../../server/endpoints/pathParts';

const UnsentFile = z.object({
  noteId: z.union([z.string(), z.number()]),
  file: z.string(),
  /** Nobody sends it any more. */
  isCutOff: z.boolean(),
});

const { all, keep } = keptEntries('notepadFiles', UnsentFile);
const account = () => keptAccount() ?? '';
const nameOf = ({ name, size, lastModified }: File) => JSON.stringify([name, size, lastModified]);

/** Notes whose file isn't at the server yet, which waits for it as long as it takes. They outlive the client. */
export const unsentFiles = {
  /** One file may have been chosen for several. */
  notesOf(file: File): Id[] {
    const name = nameOf(file);
    return all(account()).flatMap((each) => (each.file === name ? each.noteId : []));
  },
  keep: (file: File, noteId: Id, { isCutOff = false } = {}): void =>
    keep(account(), String(noteId), { noteId, file: nameOf(file), isCutOff }),
  forget: (noteId: Id): void => keep(account(), String(noteId), null),
  /** The main window starts, which sends the files: what an earlier one has begun has ended with it. */
  cutOffAll(): void {
    for (const each of all(account())) keep(account(), String(each.noteId), { ...each, isCutOff: true });
  },
  cutOff: (): Id[] => all(account()).flatMap(({ noteId, isCutOff }) => (isCutOff ? noteId : [])),
};

import { z } from 'zod';
import { keptAccount } from '../../composer/kept/keptDb';
import { keptEntries } from '../../foundation/session/keptEntries';
import type { Id } from '../../server/endpoints/pathParts';

const { read, all, keep } = keptEntries('notepadFiles', z.object({ noteId: z.union([z.string(), z.number()]) }));
const account = () => keptAccount() ?? '';
const placeOf = ({ name, size, lastModified }: File) => JSON.stringify([name, size, lastModified]);

/** Notes whose file isn't at the server yet, which waits for it as long as it takes. They outlive the client. */
export const unsentFiles = {
  noteOf: (file: File): Id | undefined => read(account(), placeOf(file))?.noteId,
  noteIds: (): Id[] => all(account()).map(({ noteId }) => noteId),
  keep: (file: File, noteId: Id): void => keep(account(), placeOf(file), { noteId }),
  forget: (file: File): void => keep(account(), placeOf(file), null),
};

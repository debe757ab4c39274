import { atSessionEnd } from '../foundation/session/sessionLife';
import type { Id } from '../server/endpoints/pathParts';

const kept = new Set<string>();
atSessionEnd(() => kept.clear());

/**
 * Call this when an empty note may get content from outside the open editor, for example from its own window, the
 * browser or a colleague. Otherwise, the note is deleted when the user leaves it.
 */
export const keepEmptyNote = (id: Id): void => void kept.add(String(id));

export const isEmptyNoteKept = (id: Id): boolean => kept.has(String(id));

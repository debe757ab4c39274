import type { RootState } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import type { AiNotepadState } from '../state/aiNotepadState';

export type MaybeId = Id | null | undefined;

/** One answer for "nothing", so that a view that compares answers sees no change where there was none. */
export const NOTHING: readonly never[] = Object.freeze([]);

export const notepadOf = ({ aiNotepad }: RootState): AiNotepadState => aiNotepad;

/** Reads the entry of a note or notebook, whichever type its id has. */
export const entryOf = <Value>(area: Readonly<Record<string, Value>>, id: MaybeId): Value | undefined =>
  id == null ? undefined : area[String(id)];

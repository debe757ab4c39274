import type { RootState } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import type { AiNotepadState } from '../state/aiNotepadState';

export type MaybeId = Id | null | undefined;

/** Always the same array, because components would render again for a new one. */
export const NOTHING: readonly never[] = Object.freeze([]);

export const notepadOf = ({ aiNotepad }: RootState): AiNotepadState => aiNotepad;

/** Returns the value that `area` contains for a note or notebook. The ID can be a number or a string. */
export const entryOf = <Value>(area: Readonly<Record<string, Value>>, id: MaybeId): Value | undefined =>
  id == null ? undefined : area[String(id)];

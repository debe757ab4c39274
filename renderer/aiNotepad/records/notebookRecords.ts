import { z } from 'zod';
import {
  flag,
  listOf,
  nullishText,
  numberOrText,
  optionalFlag,
  optionalNumber,
  optionalNumberOrText,
  text,
} from '../../server/apiSchemas/schemaParts';
import type { Id } from '../../server/endpoints/pathParts';
import type { RecordOf } from './RecordOf';

const notebookRow = z.looseObject({
  id: numberOrText,
  title: text,
  description: nullishText,
  note_count: optionalNumber,
  can_delete: optionalFlag,
  can_file: optionalFlag,
  can_manage_sharing: optionalFlag,
  can_view_sharing: optionalFlag,
  can_remove_members: optionalFlag,
  can_leave: optionalFlag,
  leave_filed_count: optionalNumber,
});
type NotebookRow = RecordOf<typeof notebookRow>;

export const notebooksResponse = z.looseObject({ notebooks: listOf(notebookRow) });
export const notebookResponse = z.looseObject({ notebook: notebookRow });
export const notebookDeletedResponse = z.looseObject({
  deleted: flag,
  id: optionalNumberOrText,
  /** Number of notes that were in the deleted notebook. */
  unfiled_notes: optionalNumber,
});

export interface NotepadNotebook {
  id: Id;
  title: string;
  noteCount?: number;
  canDelete?: boolean;
  canFile?: boolean;
  canManageSharing?: boolean;
  canViewSharing?: boolean;
  canRemoveMembers?: boolean;
  canLeave?: boolean;
  /** Number of notes that the user has put into the notebook. They stay there when the user leaves it. */
  leaveFiledCount?: number;
}

/** Ignores values that aren't numbers, for example a number that was sent as text. */
const countOf = (value: unknown) => (typeof value === 'number' ? value : undefined);
const rightOf = (value: unknown) => (typeof value === 'boolean' ? value : undefined);

export function toNotebook(row: NotebookRow): NotepadNotebook {
  const notebook: NotepadNotebook = {
    id: row.id,
    title: row.title,
    noteCount: countOf(row.note_count),
    canDelete: rightOf(row.can_delete),
    canFile: rightOf(row.can_file),
    canManageSharing: rightOf(row.can_manage_sharing),
    canViewSharing: rightOf(row.can_view_sharing),
    canRemoveMembers: rightOf(row.can_remove_members),
    canLeave: rightOf(row.can_leave),
    leaveFiledCount: countOf(row.leave_filed_count),
  };
  return Object.fromEntries(Object.entries(notebook).filter(([, value]) => value !== undefined)) as never;
}

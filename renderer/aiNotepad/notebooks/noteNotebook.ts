import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { NotepadNotebook } from '../records/notebookRecords';

/** Returns the notebook of a note and its name. Older notes only have a name. */
export function noteNotebook(
  { notebook, notebook_id: notebookId, folder }: NotepadMeeting,
  notebooks: readonly NotepadNotebook[] = [],
): { id: Id | null; name: string } | null {
  const id = notebook?.id ?? notebookId ?? null;
  const known = id === null ? undefined : notebooks.find((one) => String(one.id) === String(id));
  const name = notebook?.name?.trim() || known?.title.trim();
  if (id !== null && name) return { id, name };
  return folder?.trim() ? { id: null, name: folder.trim() } : null;
}

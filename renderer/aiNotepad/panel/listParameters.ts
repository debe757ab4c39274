/*
 * Turns the selection in the navigation into the parameters of a request for notes and into the
 * heading of the list. A selection is either a notebook with an ID or a view with a key, and both
 * results branch on that.
 */
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import type { ListSelection, ListSort, ListView } from '../list/listViewStorage';
import type { NotepadNotebook } from '../records/notebookRecords';

interface ListParameters {
  view?: string;
  filter?: string;
  notebookId?: Id;
  q?: string;
  sort: ListSort;
}

export function listParameters({ selection, query, sort }: Pick<ListView, 'selection' | 'query' | 'sort'>) {
  const parameters: ListParameters = { sort };
  if (query.trim()) parameters.q = query.trim();
  // A view with any other key sets none of these fields, so only `sort` and perhaps `q` are passed
  // on.
  if (selection.kind === 'notebook') parameters.notebookId = selection.id;
  else if (selection.key === 'trash') parameters.view = 'trash';
  else if (selection.key === 'meetings' || selection.key === 'shared') parameters.filter = selection.key;
  return parameters;
}

/**
 * Compares IDs as text, so that 5 and '5' match.
 */
export const findNotebook = (selection: ListSelection, notebooks: readonly NotepadNotebook[]) =>
  selection.kind === 'notebook' ? notebooks.find(({ id }) => String(id) === String(selection.id)) : undefined;

const headings = new Map([
  ['meetings', 'ai_notepad_view_meetings'],
  ['shared', 'ai_notepad_view_shared'],
  ['trash', 'ai_notepad_view_trash'],
]);

export function notepadListHeading(selection: ListSelection, notebooks: readonly NotepadNotebook[]): string {
  const key = selection.kind === 'view' ? headings.get(selection.key) : undefined;
  // A notebook that isn't in `notebooks` gets the heading for all notes.
  return findNotebook(selection, notebooks)?.title ?? translator.__(key ?? 'ai_notepad_view_all_notes');
}

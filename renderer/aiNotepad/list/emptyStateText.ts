import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';

/** The selected list and search. They decide which message an empty list shows. */
export interface EmptyScope {
  view?: string | null;
  filter?: string | null;
  q?: string | null;
  inNotebook?: boolean;
  /** True when the server hasn't sent the list, so it isn't known whether the list is empty. */
  isUnread?: boolean;
}

const ofNotebook = new Map([
  ['meetings', 'ai_notepad_empty_notebook_meetings'],
  ['shared', 'ai_notepad_empty_notebook_shared'],
]);
const ofFilter = new Map([
  ['meetings', 'ai_notepad_no_meetings'],
  ['notes', 'ai_notepad_empty_notes'],
  ['shared', 'ai_notepad_empty_shared'],
]);

export function emptyStateText({ view, filter, q, inNotebook = false, isUnread = false }: EmptyScope): string {
  const query = q?.trim();
  const isTrash = view === 'trash';
  if (query) return translateFormat(isTrash ? 'ai_notepad_empty_search_trash' : 'ai_notepad_empty_search', { query });
  if (isUnread) return translator.__('ai_notepad_offline_action_hint');
  if (isTrash) return translator.__('ai_notepad_empty_trash');
  if (inNotebook) return translator.__(ofNotebook.get(filter ?? '') ?? 'ai_notepad_empty_notebook');
  return translator.__(ofFilter.get(filter ?? '') ?? 'ai_notepad_empty_all');
}

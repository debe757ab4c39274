import { isLocalNoteId } from '../notesCache/noteKeys';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { AiChatScope } from '../state/detailState';

/** What the AI chat searches: a single note, the note's notebook or all notes. */
export type AiChatScopeKind = 'note' | 'notebook' | 'all';

type MaybeNote = NotepadMeeting | null | undefined;

export const canAskAiAboutMeeting = (note: MaybeNote): note is NotepadMeeting =>
  Boolean(note) &&
  !isLocalNoteId((note as NotepadMeeting).id) &&
  !note?.deleted_at &&
  (note?.has_ai_lifecycle === false || note?.status === 'completed');

function scopeNotebookId(note: MaybeNote): string | null {
  const id = note?.notebook?.id ?? note?.notebook_id;
  return id == null || id === '' ? null : String(id);
}

export function aiChatScopeFor(kind: AiChatScopeKind, note: MaybeNote): AiChatScope {
  const scope: AiChatScope = { mode: 'all', meetingId: null, notebookId: null, from: null, to: null };
  const notebookId = scopeNotebookId(note);
  if (kind === 'all' || !note) return scope;
  if (kind === 'notebook' && notebookId) return { ...scope, mode: 'notebook', notebookId };
  return { ...scope, mode: 'meeting', meetingId: String(note.id) };
}

/**
 * Returns whether the chat searches this note, its notebook or all notes. Null when the chat is about another note or
 * notebook.
 */
export function aiChatScopeRelation(
  { mode, meetingId, notebookId }: AiChatScope,
  note: MaybeNote,
): AiChatScopeKind | null {
  if (mode === 'all') return 'all';
  if (mode === 'meeting') return note && meetingId === String(note.id) ? 'note' : null;
  return mode === 'notebook' && notebookId !== null && notebookId === scopeNotebookId(note) ? 'notebook' : null;
}

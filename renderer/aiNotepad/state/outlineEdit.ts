import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadOutline } from '../records/artifactRecords';
import type { NotepadDraft } from './aiNotepadState';
import type { OutlineEditState } from './editingState';

export const sameJson = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

export function outlineEditOf({ outlineEditByMeeting }: NotepadDraft, meetingId: Id): OutlineEditState {
  const key = String(meetingId);
  outlineEditByMeeting[key] ??= { confirmed: null, status: 'idle', error: null, revision: 0 };
  return outlineEditByMeeting[key] as OutlineEditState;
}

/** The person's outline isn't the server's yet, so nothing may replace it. */
export function isOutlineLocallyEdited(state: NotepadDraft, meetingId: Id): boolean {
  const edit = state.outlineEditByMeeting[String(meetingId)];
  const shown = state.artifactsByMeeting[String(meetingId)]?.outline;
  if (!edit || !shown) return false;
  return edit.status === 'saving' || (edit.confirmed !== null && !sameJson(edit.confirmed, shown.blocks));
}

/** Takes an outline as the server's word. The caller shows it. */
export function confirmOutline(state: NotepadDraft, meetingId: Id, outline: NotepadOutline | null): void {
  const edit = outlineEditOf(state, meetingId);
  edit.confirmed = outline?.blocks ?? null;
  const shown = state.artifactsByMeeting[String(meetingId)]?.outline ?? null;
  if (!sameJson(shown, outline)) edit.revision += 1;
}

/*
 * Reduces the space that one user's stored notes take on this device. `sweep` reads all rows of
 * the user, translates note IDs into row keys and lets `planCacheSweep` choose what has to go. It
 * then writes some rows back without their texts and deletes others. `draftBytesByMeeting`
 * measures unsaved texts in the form that `sweep` accepts as `draftBytesByMeetingId`.
 */
import { log } from '../../foundation/log/log';
import type { Id } from '../../server/endpoints/pathParts';
import type { AiNotepadState } from '../state/aiNotepadState';
import { notesCacheKey, userKeyRange } from './noteKeys';
import type { NotesCacheRow } from './notesRows';
import { deleteKeys, getRange, putAll } from './notesStore';
import { planCacheSweep } from './planCacheSweep';

interface SweepRequest {
  pendingMeetingIds?: readonly Id[];
  openMeetingId?: Id | null;
  draftBytesByMeetingId?: ReadonlyMap<string, number>;
  caps?: { bodyBytes?: number; rowBytes?: number };
}

/** Sizes of the unsaved texts. Keyed by note ID. */
export function draftBytesByMeeting(notepad: AiNotepadState): Map<string, number> {
  const bytes = new Map<string, number>();
  // A note can have several drafts, so the sizes are added up: 10 characters in the editor and 5
  // in a section give 15.
  const add = (id: string, draft: unknown) => {
    if (typeof draft === 'string' && draft) bytes.set(id, (bytes.get(id) ?? 0) + draft.length);
  };
  for (const [id, { draft }] of Object.entries(notepad.noteEditorByMeeting)) add(id, draft);
  // The key of a section starts with the note ID, followed by a colon.
  for (const [key, { draft }] of Object.entries(notepad.sectionEditByKey)) add(key.split(':')[0] ?? '', draft);
  return bytes;
}

/** Deletes only the text, so that the note stays in the list. */
const withoutBody = (row: NotesCacheRow): NotesCacheRow => {
  const meeting = { ...row.meeting };
  // Sets only fields that the note already has. Null makes `isNoteTextLoaded` return false, so the
  // text counts as not loaded.
  if ('notes' in meeting) meeting.notes = null;
  if ('notes_html' in meeting) meeting.notes_html = null;
  return { ...row, meeting };
};

const nothingSwept = { bodiesDropped: 0, rowsDeleted: 0, bytesBefore: 0, bytesAfter: 0, withinBudget: true };

/** Deletes stored notes that exceed the user's limits. */
export async function sweep(userId: string, request: SweepRequest = {}): Promise<typeof nothingSwept> {
  try {
    const range = userKeyRange(userId);
    const rows = range ? ((await getRange('notesCacheStore', range)) as NotesCacheRow[]) : [];
    if (rows.length === 0) return nothingSwept;
    const { pendingMeetingIds = [], openMeetingId, draftBytesByMeetingId = new Map(), caps } = request;
    // A missing or invalid ID becomes an empty key. This protects nothing, because the plan
    // ignores rows with an empty key.
    const keyOf = (id: unknown) => notesCacheKey(userId, id) ?? '';
    const plan = planCacheSweep(rows, {
      ...caps,
      protectedKeys: new Set([...pendingMeetingIds, openMeetingId].map(keyOf)),
      draftBytesByKey: new Map([...draftBytesByMeetingId].map(([id, bytes]) => [keyOf(id), bytes])),
    });
    const { totalBefore, totalAfter } = plan.bytes;
    const swept = {
      bodiesDropped: plan.dropBodyFor.length,
      rowsDeleted: plan.deleteKeys.length,
      bytesBefore: totalBefore,
      bytesAfter: totalAfter,
      withinBudget: plan.withinBudget,
    };
    // Being over the limit with nothing to delete means that the rest is protected or consists of
    // drafts.
    if (swept.bodiesDropped + swept.rowsDeleted === 0) {
      const { protectedSkipped } = plan.counts;
      const words = `over budget with nothing evictable — ${totalBefore} bytes, ${protectedSkipped} protected`;
      if (!plan.withinBudget) log.warn('[notesCache/sweep]', words);
      return swept;
    }
    const stripped = new Set(plan.dropBodyFor);
    // The plan never lists a key both here and in `deleteKeys`, so no deleted note is written
    // back.
    await putAll('notesCacheStore', rows.filter(({ key }) => stripped.has(key)).map(withoutBody));
    await deleteKeys('notesCacheStore', plan.deleteKeys);
    const done = `dropped ${swept.bodiesDropped} body(ies), deleted ${swept.rowsDeleted} row(s)`;
    log.debug('[notesCache/sweep]', `${done}; ${totalBefore} → ${totalAfter} bytes`);
    return swept;
  } catch (failure) {
    log.error('[notesCache/sweep]', failure);
    return nothingSwept;
  }
}

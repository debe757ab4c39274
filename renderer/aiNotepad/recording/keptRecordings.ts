import { steadyTime } from '../../../common/steadyTime';
import { lateBound } from '../../foundation/lateBound';
import type { Id } from '../../server/endpoints/pathParts';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { deleteKeys, deleteRange, getRange, putAll, type Row } from '../notesCache/notesStore';
import type { PendingMeeting } from '../records/PendingMeeting';
import type { RecordedSegment, RecordingGap, SoundSource } from '../state/captureState';

/**
 * A recording is stored on this device from its start until the server has its meeting: its title, the text that the
 * user types, and each transcribed sentence. It survives a reload, a crash and a sign-out, and is only shown to its own
 * user. Local storage wouldn't be safe enough, because the browser writes it to disk only now and then. This module
 * keeps the recordings of the current user in memory, the oldest first. `handover/` turns them into meetings.
 */
export interface KeptRecording {
  /** ID of the note that belongs to the recording. */
  noteId: string;
  title: string | null;
  /** True when the title was derived from the name of the calling app, for example "Zoom call". */
  titleIsStandIn: boolean;
  /** Milliseconds since the epoch. */
  startedAt: number;
  endsAt: string | null;
  calendarEventId: string | null;
  calendarProvider: string | null;
  /** Notebook in which the meeting will be saved. */
  notebookId: Id | null;
  /** Text that the user has typed during the recording. */
  html: string;
  /** Data for the new meeting. Null until the recording has ended. */
  pending: PendingMeeting | null;
  /**
   * Milliseconds from the start to the end, updated regularly during the recording. A pause at the end doesn't count.
   */
  lengthMs?: number;
  /**
   * True when the host has restarted before it could deliver the transcript. The transcript is then built from the
   * sentences that are stored here.
   */
  isAbandoned?: boolean;
}

export type HeardLine = RecordedSegment | RecordingGap;

let recordings: readonly KeptRecording[] = [];

/**
 * Key of the user's data on this device. `;` is the character after `:`, so a range of keys contains no other user's
 * data.
 */
const placeOf = (kind: 'recording' | 'heard', noteId?: string): string | null => {
  const owner = currentNotesUserId(lateBound.getStore().getState());
  return owner && [kind, owner, ...(noteId === undefined ? [] : [noteId])].join(':');
};
const below = (place: string) => ({ lower: `${place}:`, upper: `${place};` });

function write(recording: KeptRecording): void {
  const key = placeOf('recording', recording.noteId);
  if (key) void putAll('notesMetaStore', [{ key, recording }]);
}

export const keptRecordings = (): readonly KeptRecording[] => recordings;

export const keptRecording = (noteId: Id | null): KeptRecording | null =>
  recordings.find((recording) => recording.noteId === String(noteId)) ?? null;

/** Adds a recording, or replaces it if it is already known. */
export function keepRecording(recording: KeptRecording): void {
  const isSame = ({ noteId }: KeptRecording) => noteId === recording.noteId;
  recordings = recordings.some(isSame)
    ? recordings.map((known) => (isSame(known) ? recording : known))
    : [...recordings, recording];
  write(recording);
}

export function changeKeptRecording(noteId: Id, changes: Partial<KeptRecording>): void {
  const known = keptRecording(noteId);
  if (known) keepRecording({ ...known, ...changes });
}

/** Deletes a recording once the server has its meeting. */
export function forgetKeptRecording(given: Id): void {
  const noteId = String(given);
  recordings = recordings.filter((recording) => recording.noteId !== noteId);
  const [key, heard] = [placeOf('recording', noteId), placeOf('heard', noteId)];
  if (key) void deleteKeys('notesMetaStore', [key]);
  if (heard) void deleteRange('notesMetaStore', below(heard));
}

/** Loads the recordings that are stored on this device, and puts them before those that this page has started. */
export async function readKeptRecordings(): Promise<void> {
  const place = placeOf('recording');
  if (!place) return;
  const rows = await getRange('notesMetaStore', below(place));
  if (placeOf('recording') !== place) return;
  const earlier = rows
    .map(({ recording }) => recording as KeptRecording)
    .filter(({ noteId }) => !keptRecording(noteId))
    .sort((one, other) => one.startedAt - other.startedAt);
  recordings = [...earlier, ...recordings];
}

/** Clears the list at sign-out, because another user may sign in. */
export function releaseKeptRecordings(): void {
  recordings = [];
}

let heardLines = 0;

/**
 * Stores a finished sentence. Each has its own row, because a long meeting has many. The counter keeps sentences from
 * the same millisecond apart.
 */
export function keepHeard(noteId: Id, line: HeardLine): void {
  const place = placeOf('heard', String(noteId));
  heardLines += 1;
  const key = `${place}:${steadyTime()} ${String(heardLines).padStart(9, '0')}`;
  if (place) void putAll('notesMetaStore', [{ key, line }]);
}

/**
 * Stores a sentence that is still being spoken, in case its end never arrives. Null deletes it. Because of the `~`, it
 * is sorted after all finished sentences.
 */
export function keepUnfinished(noteId: Id, source: SoundSource, line: RecordedSegment | null): void {
  const place = placeOf('heard', String(noteId));
  const key = `${place}:~${source}`;
  if (place) void (line ? putAll('notesMetaStore', [{ key, line }]) : deleteKeys('notesMetaStore', [key]));
}

export async function readHeard(noteId: Id, { isFinished = false } = {}): Promise<HeardLine[]> {
  const place = placeOf('heard', String(noteId));
  const rows: Row[] = place ? await getRange('notesMetaStore', below(place)) : [];
  return rows.filter(({ key }) => !isFinished || !key.includes(':~')).map(({ line }) => line as HeardLine);
}

import { monotonicTime } from '../../../common/monotonicTime';
import { lateBound } from '../../foundation/lateBound';
import type { Id } from '../../server/endpoints/pathParts';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { deleteKeys, deleteRange, getRange, putAll, type Row } from '../notesCache/notesStore';
import type { PendingMeeting } from '../records/PendingMeeting';
import type { RecordedSegment, RecordingGap, SoundSource } from '../state/captureState';

/**
 * A recording is stored on this device from its start until the server has saved it, so that it survives a reload, a
 * crash and a sign-out. Local storage wouldn't be safe enough, because the browser writes it to disk only now and then.
 * `handover/` sends the recording to the server.
 */
export interface SavedRecording {
  noteId: string;
  title: string | null;
  /** True when the title was derived from the name of the call's app, for example "Zoom call". */
  titleIsStandIn: boolean;
  /** Milliseconds since the epoch. */
  startedAt: number;
  endsAt: string | null;
  calendarEventId: string | null;
  calendarProvider: string | null;
  notebookId: Id | null;
  /** Text that the user has typed during the recording. */
  html: string;
  /** Data for the new meeting. Null until the recording has ended. */
  pending: PendingMeeting | null;
  /**
   * Length of the recording in milliseconds, updated regularly while it is running. Includes pauses, except for one at
   * the end.
   */
  lengthMs?: number;
  /**
   * True when a restart of the app or a sign-out has lost the transcript. The transcript is then built again from the
   * sentences that are stored on this device.
   */
  isAbandoned?: boolean;
}

export type TranscriptEntry = RecordedSegment | RecordingGap;

let recordings: readonly SavedRecording[] = [];

/**
 * Returns the beginning of a database key, for example `recording:7@acme` for user 7 of the company acme. The user's
 * keys are between `recording:7@acme:` and `recording:7@acme;`, because `;` is the character after `:`.
 */
const placeOf = (kind: 'recording' | 'heard', noteId?: string): string | null => {
  const owner = currentNotesUserId(lateBound.getStore().getState());
  return owner && [kind, owner, ...(noteId === undefined ? [] : [noteId])].join(':');
};
const below = (place: string) => ({ lower: `${place}:`, upper: `${place};` });

function write(recording: SavedRecording): void {
  const key = placeOf('recording', recording.noteId);
  if (key) void putAll('notesMetaStore', [{ key, recording }]);
}

export const savedRecordings = (): readonly SavedRecording[] => recordings;

export const findSavedRecording = (noteId: Id | null): SavedRecording | null =>
  recordings.find((recording) => recording.noteId === String(noteId)) ?? null;

export function keepRecording(recording: SavedRecording): void {
  const isSame = ({ noteId }: SavedRecording) => noteId === recording.noteId;
  recordings = recordings.some(isSame)
    ? recordings.map((known) => (isSame(known) ? recording : known))
    : [...recordings, recording];
  write(recording);
}

export function updateSavedRecording(noteId: Id, changes: Partial<SavedRecording>): void {
  const known = findSavedRecording(noteId);
  if (known) keepRecording({ ...known, ...changes });
}

/** Deletes a recording from this device when the server has saved it, or when it is empty. */
export function deleteSavedRecording(given: Id): void {
  const noteId = String(given);
  recordings = recordings.filter((recording) => recording.noteId !== noteId);
  const [key, heard] = [placeOf('recording', noteId), placeOf('heard', noteId)];
  if (key) void deleteKeys('notesMetaStore', [key]);
  if (heard) void deleteRange('notesMetaStore', below(heard));
}

/** Adds the recordings that are stored on this device to those that were started since the page was loaded. */
export async function loadSavedRecordings(): Promise<void> {
  const place = placeOf('recording');
  if (!place) return;
  const rows = await getRange('notesMetaStore', below(place));
  if (placeOf('recording') !== place) return;
  const earlier = rows
    .map(({ recording }) => recording as SavedRecording)
    .filter(({ noteId }) => !findSavedRecording(noteId))
    .sort((one, other) => one.startedAt - other.startedAt);
  recordings = [...earlier, ...recordings];
}

/** Called at sign-out. Removes the recordings from memory, but not from this device. */
export function unloadSavedRecordings(): void {
  recordings = [];
}

let heardLines = 0;

/**
 * Stores a finished sentence of the transcript. The counter in the key keeps the order of sentences from the same
 * millisecond.
 */
export function saveTranscriptLine(noteId: Id, line: TranscriptEntry): void {
  const place = placeOf('heard', String(noteId));
  heardLines += 1;
  const key = `${place}:${monotonicTime()} ${String(heardLines).padStart(9, '0')}`;
  if (place) void putAll('notesMetaStore', [{ key, line }]);
}

/**
 * Stores a sentence that is still being spoken, so that a crash doesn't lose it. Deletes it if `line` is null. The `~`
 * in the key sorts it after all finished sentences.
 */
export function saveUnfinishedLine(noteId: Id, source: SoundSource, line: RecordedSegment | null): void {
  const place = placeOf('heard', String(noteId));
  const key = `${place}:~${source}`;
  if (place) void (line ? putAll('notesMetaStore', [{ key, line }]) : deleteKeys('notesMetaStore', [key]));
}

export async function loadTranscriptLines(noteId: Id, { isFinished = false } = {}): Promise<TranscriptEntry[]> {
  const place = placeOf('heard', String(noteId));
  const rows: Row[] = place ? await getRange('notesMetaStore', below(place)) : [];
  return rows.filter(({ key }) => !isFinished || !key.includes(':~')).map(({ line }) => line as TranscriptEntry);
}

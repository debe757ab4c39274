import { steadyTime } from '../../../common/steadyTime';
import { lateBound } from '../../foundation/lateBound';
import type { Id } from '../../server/endpoints/pathParts';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { deleteKeys, deleteRange, getRange, putAll, type Row } from '../notesCache/notesStore';
import type { PendingMeeting } from '../records/PendingMeeting';
import type { RecordedSegment, RecordingGap, SoundSource } from '../state/captureState';

/**
 * HOW NOTHING OF A MEETING IS LOST
 *
 * A recording is kept on this device from its first moment until the server has its meeting: what it is, what the person
 * types, and each sentence that is heard. It outlives the page, a killed client and a sign-out, and comes back for its person
 * alone. Local storage would not do: the browser writes it down only now and then.
 *
 * The page knows the recordings of the person who is signed in, the oldest first. `handover/` turns them into meetings.
 */
export interface KeptRecording {
  /** The note that the recording writes into. */
  noteId: string;
  title: string | null;
  /** The title was made from the name of the calling program. */
  titleIsStandIn: boolean;
  /** Milliseconds since the epoch. */
  startedAt: number;
  endsAt: string | null;
  calendarEventId: string | null;
  calendarProvider: string | null;
  /** Where the meeting is to lie. */
  notebookId: Id | null;
  /** What the person has typed during the recording. */
  html: string;
  /** The recording is over, and this is to become a meeting. */
  pending: PendingMeeting | null;
  /** From its start to its end, once it has ended; a pause at the end doesn't count. */
  lengthMs?: number;
  /** The host that recorded it has ended before it could hand it over. */
  isAbandoned?: boolean;
}

export type HeardLine = RecordedSegment | RecordingGap;

let recordings: readonly KeptRecording[] = [];

/** The person's own place on the device. `;` follows `:`, so a range holds nobody else's. */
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

/** Adds a recording, or keeps a known one anew. */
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

/** Forgets a recording once the server has its meeting. */
export function forgetKeptRecording(given: Id): void {
  const noteId = String(given);
  recordings = recordings.filter((recording) => recording.noteId !== noteId);
  const [key, heard] = [placeOf('recording', noteId), placeOf('heard', noteId)];
  if (key) void deleteKeys('notesMetaStore', [key]);
  if (heard) void deleteRange('notesMetaStore', below(heard));
}

/** What earlier pages have left of the person's comes before what this one has begun. */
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

/** Somebody else may sign in now. */
export function releaseKeptRecordings(): void {
  recordings = [];
}

let heardLines = 0;

/** Each sentence is written down alone: in a long meeting they become many. Several may come within a millisecond. */
export function keepHeard(noteId: Id, line: HeardLine): void {
  const place = placeOf('heard', String(noteId));
  heardLines += 1;
  const key = `${place}:${steadyTime()} ${String(heardLines).padStart(9, '0')}`;
  if (place) void putAll('notesMetaStore', [{ key, line }]);
}

/** What is still being heard of a source, which may never be finished; null once it is. It stands behind all sentences. */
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

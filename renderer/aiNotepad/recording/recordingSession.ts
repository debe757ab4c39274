import { isRecord } from '../../../common/isRecord';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { selectAccountKey } from '../../foundation/session/sessionLife';

const SESSION_STORED = 'aiNotepad.recording';

/** What the page keeps of a running recording, so that a reload of the window loses nothing of it. */
export interface RecordingSession {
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
  /** What the person has typed during the recording. */
  html: string;
  /** A hand-over that failed and waits for the next attempt. */
  pending: Record<string, unknown> | null;
}

const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null);

function toSession(stored: unknown): RecordingSession | null {
  if (!isRecord(stored) || typeof stored.noteId !== 'string' || typeof stored.startedAt !== 'number') return null;
  return {
    noteId: stored.noteId,
    title: textOrNull(stored.title),
    titleIsStandIn: stored.titleIsStandIn === true,
    startedAt: stored.startedAt,
    endsAt: textOrNull(stored.endsAt),
    calendarEventId: textOrNull(stored.calendarEventId),
    calendarProvider: textOrNull(stored.calendarProvider),
    html: textOrNull(stored.html) ?? '',
    pending: isRecord(stored.pending) ? stored.pending : null,
  };
}

/** Each person has a place of their own: nobody else finds their words, or writes over them. */
function storageKey(): string | null {
  const account = selectAccountKey(lateBound.getStore().getState());
  return account && `${SESSION_STORED}|${account}`;
}

/** The current recording is the last. Those before it were never handed over, and wait for their next chance. */
function readAll(): RecordingSession[] {
  const key = storageKey();
  try {
    const stored: unknown = JSON.parse((key && localStorage.getItem(key)) || '[]');
    return Array.isArray(stored) ? stored.map(toSession).filter((session) => session !== null) : [];
  } catch {
    return [];
  }
}

function writeAll(sessions: readonly RecordingSession[]): void {
  const key = storageKey();
  try {
    if (key && sessions.length) localStorage.setItem(key, JSON.stringify(sessions));
    else if (key) localStorage.removeItem(key);
  } catch (failure) {
    log.error('[aiNotepad/recording] the recording is not kept', failure);
  }
}

export const readRecordingSession = (): RecordingSession | null => readAll().at(-1) ?? null;

/**
 * Lays the fields over what is kept, else over the base; without either there is no recording to keep anything of. The base
 * of another note begins a recording of its own.
 */
export function saveRecordingSession(patch: Partial<RecordingSession>, base?: RecordingSession | null): void {
  const kept = readAll();
  const last = kept.at(-1);
  const isNew = Boolean(base) && base?.noteId !== last?.noteId;
  const session = isNew ? base : last;
  if (session) writeAll([...(isNew ? kept : kept.slice(0, -1)), { ...session, ...patch }]);
}

export const clearRecordingSession = (): void => writeAll(readAll().slice(0, -1));

import { isRecord } from '../../../common/isRecord';
import { log } from '../../foundation/log/log';
import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { NotepadNotebook } from '../records/notebookRecords';
import type { NotepadPreferences, NotepadSettings } from '../records/settingsRecords';
import type { ListScope } from '../state/listState';
import { notesCacheKey, userKeyRange } from './noteKeys';
import { attempt, deleteKeys, deleteRange, getOne, getRange, putAll, type Row } from './notesStore';

/** Version of the stored data. Data with another version is ignored. */
const VERSION = 1;

export interface NotesCacheRow extends Row {
  meetingId: string;
  /** The note. Its texts may have been deleted to save space. */
  meeting: NotepadMeeting;
  /** Milliseconds since the epoch; 0 when the note was never opened on this device. */
  lastOpenedAt: number;
  cachedAt: number;
}

/** The list of notes as it was last shown. */
interface NotesListMeta {
  order: string[];
  scope: ListScope | null;
  nextCursor: number | null;
  hasMore: boolean;
  page: number;
  featureEnabled: boolean | null;
}

type Incoming = Partial<NotepadMeeting> & Pick<NotepadMeeting, 'id'>;

/** Merges the note into the stored one, because the server's list of notes leaves out some fields. */
async function rowOf(userId: string, meeting: Incoming, openedAt?: number): Promise<NotesCacheRow | null> {
  const key = notesCacheKey(userId, meeting.id);
  if (!key) return null;
  const kept = (await getOne('notesCacheStore', key)) as NotesCacheRow | undefined;
  return {
    key,
    meetingId: String(meeting.id),
    meeting: { ...(isRecord(kept?.meeting) ? kept.meeting : {}), ...meeting },
    lastOpenedAt: openedAt ?? kept?.lastOpenedAt ?? 0,
    cachedAt: Date.now(),
    v: VERSION,
  };
}

export async function cacheNotes(userId: string, meetings: readonly Incoming[]): Promise<void> {
  const rows = (await Promise.all(meetings.map((each) => rowOf(userId, each)))).filter((row) => row !== null);
  if (!(await putAll('notesCacheStore', rows))) {
    log.warn('[notesCache/cacheNotes]', `failed to cache ${rows.length} row(s)`);
  }
}

export async function cacheOpenedNote(userId: string, meeting: Incoming): Promise<void> {
  const row = await rowOf(userId, meeting, Date.now());
  if (row) await putAll('notesCacheStore', [row]);
}

export async function uncacheNotes(userId: string, ids: readonly Id[]): Promise<void> {
  const keys = ids.map((id) => notesCacheKey(userId, id)).filter((key) => key !== null);
  await deleteKeys('notesCacheStore', keys);
}

async function putMeta(userId: string, name: string, fields: object): Promise<void> {
  const key = notesCacheKey(userId, name);
  if (key) await putAll('notesMetaStore', [{ ...fields, key, cachedAt: Date.now(), v: VERSION }]);
}

async function readMeta(userId: string, name: string): Promise<Row | null> {
  const key = notesCacheKey(userId, name);
  const row = key ? await getOne('notesMetaStore', key) : null;
  return row?.v === VERSION ? row : null;
}

export const cacheListMeta = (userId: string, meta: NotesListMeta): Promise<void> => putMeta(userId, 'list', meta);

export const cacheNotebookList = (userId: string, notebooks: readonly NotepadNotebook[]): Promise<void> =>
  putMeta(userId, 'notebooks', {
    notebooks: notebooks.map(({ id, title, noteCount }) => ({
      id,
      title,
      ...(typeof noteCount === 'number' && { noteCount }),
    })),
  });

/** Last known settings of the company and preferences of the user. */
export interface CachedSettings {
  config: NotepadSettings | null;
  preferences: NotepadPreferences | null;
  consentGranted: boolean;
}

export const cacheSettings = (userId: string, settings: CachedSettings): Promise<void> =>
  putMeta(userId, 'settings', settings);

export const readSettings = async (userId: string): Promise<CachedSettings | null> =>
  (await readMeta(userId, 'settings')) as (Row & CachedSettings) | null;

const isId = (value: unknown): value is Id => typeof value === 'string' || typeof value === 'number';

export async function readNotebookList(userId: string): Promise<NotepadNotebook[] | null> {
  const notebooks = (await readMeta(userId, 'notebooks'))?.notebooks;
  if (!Array.isArray(notebooks)) return null;
  return notebooks.filter((each) => isRecord(each) && isId(each.id) && typeof each.title === 'string');
}

interface CachedNotes {
  meetings: NotepadMeeting[];
  meta: NotesListMeta | null;
  /** Number of stored notes that couldn't be read. */
  dropped: number;
}

/** Returns the user's notes from this device, in the order in which the list last showed them. */
export async function read(userId: string): Promise<CachedNotes> {
  const range = userKeyRange(userId);
  if (!range) return { meetings: [], meta: null, dropped: 0 };
  const [rows, metaRow] = await Promise.all([getRange('notesCacheStore', range), readMeta(userId, 'list')]);
  const readable = rows.filter(({ v, meeting }) => v === VERSION && isRecord(meeting) && isId(meeting.id));
  const byId = new Map(readable.map(({ meeting }) => [String((meeting as NotepadMeeting).id), meeting]));
  const meta = metaRow as (Row & NotesListMeta) | null;
  const order = new Set([...(Array.isArray(meta?.order) ? meta.order : []), ...byId.keys()]);
  const meetings = [...order].flatMap((id) => (byId.get(id) as NotepadMeeting) ?? []);
  const dropped = rows.length - readable.length;
  if (dropped > 0) log.debug('[notesCache/read]', `dropped ${dropped} unparseable record(s)`);
  log.debug('[notesCache/read]', `hydrated ${meetings.length} note(s)`);
  return { meetings, meta, dropped };
}

/**
 * Deletes the user's notes, notebooks and notepad settings from this device. Unsent changes are stored elsewhere and
 * stay.
 */
export async function clear(userId: string): Promise<void> {
  const range = userKeyRange(userId);
  if (!range) {
    log.warn('[notesCache/clear]', 'no usable user id — nothing cleared');
    return;
  }
  await deleteRange('notesCacheStore', range);
  await deleteRange('notesMetaStore', range);
}

/**
 * Like `clear`, but for all users, because the last one may have quit the app without signing out. The stores aren't
 * emptied completely: `notesMetaStore` also contains recordings that the server hasn't saved yet.
 */
export async function clearAll(): Promise<void> {
  const keys = await attempt('notesCache/clearAll', [], (db) => db.getAllKeys('notesCacheStore'));
  const userIds = new Set(keys.map((key) => key.slice(0, key.indexOf(':'))));
  await Promise.all([...userIds].map(clear));
}

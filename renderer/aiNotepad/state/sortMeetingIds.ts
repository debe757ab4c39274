import type { Table } from '../../foundation/store/Table';
import { compareNames } from '../../foundation/text/compareNames';
import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { ListSort } from '../storedListView';

/** A time that can't be read counts as the oldest. */
function timeOf(text: string | null | undefined): number {
  const time = Date.parse(text ?? '');
  return Number.isNaN(time) ? Number.NEGATIVE_INFINITY : time;
}

/** What a note is sorted by: a time, the newest first, or its title. */
const keys: Record<ListSort, (meeting: NotepadMeeting) => number | string> = {
  edited: ({ updated_at }) => timeOf(updated_at),
  created: ({ created_at }) => timeOf(created_at),
  title: ({ title }) => title ?? '',
};

function compareKeys(one: number | string, other: number | string): number {
  if (typeof one === 'string') return compareNames(one, String(other));
  return one === other ? 0 : Number(other) - one;
}

/** Of two that are equal, the later made one comes first. */
const compareIds = (one: Id, other: Id) =>
  Number.isFinite(one) && Number.isFinite(other) ? Number(other) - Number(one) : 0;

type Keyed = { id: Id; key: number | string | undefined };

const compare = (one: Keyed, other: Keyed): number =>
  one.key === undefined || other.key === undefined
    ? 0
    : compareKeys(one.key, other.key) || compareIds(one.id, other.id);

/** The server's times are written alike, and tell by their texts which is earlier. Reading thousands of them takes long. */
const isPlainlyEarlier = (one: string | null | undefined, other: string | null | undefined): boolean =>
  Boolean(one?.endsWith('Z') && other?.endsWith('Z')) && one?.length === other?.length && String(one) < String(other);

/** Much quicker to find out than to sort thousands of notes that are. */
export function areSorted(meetings: readonly NotepadMeeting[], sort: ListSort): boolean {
  const keyOf = keys[sort];
  const keyed = (meeting: NotepadMeeting): Keyed => ({ id: meeting.id, key: keyOf(meeting) });
  return meetings.every((meeting, at) => {
    const before = meetings[at - 1];
    if (!before) return true;
    if (sort === 'edited' && isPlainlyEarlier(meeting.updated_at, before.updated_at)) return true;
    if (sort === 'created' && isPlainlyEarlier(meeting.created_at, before.created_at)) return true;
    return compare(keyed(before), keyed(meeting)) <= 0;
  });
}

/** Null for an order that nobody knows. Each key is read once, since dates take long to read. */
export function sortMeetingIds(
  ids: readonly Id[],
  byId: Pick<Table<NotepadMeeting>, 'get'>,
  sort: ListSort,
): Id[] | null {
  const keyOf = keys[sort];
  if (!keyOf) return null;
  return ids
    .map((id) => {
      const meeting = byId.get(id);
      return { id, key: meeting && keyOf(meeting) };
    })
    .sort(compare)
    .map(({ id }) => id);
}

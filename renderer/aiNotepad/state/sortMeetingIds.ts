import type { Table } from '../../foundation/store/Table';
import { compareNames } from '../../foundation/text/compareNames';
import type { Id } from '../../server/endpoints/pathParts';
import type { ListSort } from '../list/listViewStorage';
import type { NotepadMeeting } from '../records/meetingRecords';

/** An invalid time counts as the oldest. */
function timeOf(text: string | null | undefined): number {
  const time = Date.parse(text ?? '');
  return Number.isNaN(time) ? Number.NEGATIVE_INFINITY : time;
}

/** The values by which notes are sorted: a time, with the newest first, or the title. */
const keys: Record<ListSort, (meeting: NotepadMeeting) => number | string> = {
  edited: ({ updated_at }) => timeOf(updated_at),
  created: ({ created_at }) => timeOf(created_at),
  title: ({ title }) => title ?? '',
};

function compareKeys(one: number | string, other: number | string): number {
  if (typeof one === 'string') return compareNames(one, String(other));
  return one === other ? 0 : Number(other) - one;
}

/** Of two notes with the same time or title, the one created later comes first. */
const compareIds = (one: Id, other: Id) =>
  Number.isFinite(one) && Number.isFinite(other) ? Number(other) - Number(one) : 0;

type Keyed = { id: Id; key: number | string | undefined };

const compare = (one: Keyed, other: Keyed): number =>
  one.key === undefined || other.key === undefined
    ? 0
    : compareKeys(one.key, other.key) || compareIds(one.id, other.id);

/** Compares times as text, because parsing thousands of them would be slow. False when their formats differ. */
const isPlainlyEarlier = (one: string | null | undefined, other: string | null | undefined): boolean =>
  Boolean(one?.endsWith('Z') && other?.endsWith('Z')) && one?.length === other?.length && String(one) < String(other);

/** Called before sorting, because checking the order is much faster than sorting thousands of notes again. */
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

/**
 * Returns the sorted IDs. Null for an unknown order. Reads the time of each note only once, because parsing dates is
 * slow.
 */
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

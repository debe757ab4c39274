import { DAY_MS } from '../../../common/durations';
import { formatInZone } from '../../foundation/dates/formatInZone';
import { getUserTimeZone } from '../../foundation/dates/timeZones';
import { instantOfClock, zonedClock } from '../../foundation/dates/zonedClock';
import { translator } from '../../foundation/text/translator';
import type { NotepadMeeting } from '../records/meetingRecords';
import { isMeetingPinned } from '../selectors/meetingSelectors';
import type { ListSort } from './listViewStorage';

export interface MeetingGroup {
  key: string;
  kind: 'pinned' | 'today' | 'yesterday' | 'week' | 'month' | 'rest';
  /** Null when the group needs no heading. */
  label: string | null;
  meetings: NotepadMeeting[];
}

interface GroupOptions {
  sort: ListSort;
  /** False for search results and the trash, which are shown as a single group in the given order. */
  grouped: boolean;
  now?: number;
  zone?: string;
}

const MONTHS = 12;
/**
 * Groups are sorted by rank. The rank of a month is this constant minus the months since the year 0, so that later
 * months come first.
 */
const MONTH_RANK = 1_000_000;

/** Returns the time by which a note is sorted. Null when there is no valid one. */
export function meetingSortDate(note: NotepadMeeting, sort: ListSort): number | null {
  const text = (sort === 'created' ? note.created_at : note.updated_at) || note.occurred_at || note.started_at;
  const time = Date.parse(text ?? '');
  return Number.isNaN(time) ? null : time;
}

type Place = Pick<MeetingGroup, 'key' | 'kind'> & { rank: number };

const pinned: Place = { key: 'pinned', kind: 'pinned', rank: 0 };
const rest: Place = { key: 'rest', kind: 'rest', rank: Number.MAX_SAFE_INTEGER };
const today: Place = { key: 'today', kind: 'today', rank: 1 };
const yesterday: Place = { key: 'yesterday', kind: 'yesterday', rank: 2 };
const week: Place = { key: 'week', kind: 'week', rank: 3 };

/** A group of the list, for example "Yesterday", and its period of time. */
interface Span {
  place: Place;
  from: number;
  to: number;
}

function monthSpan(clock: number, zone: string, before: number): Span {
  const date = new Date(clock);
  const [year, month] = [date.getUTCFullYear(), date.getUTCMonth()];
  const key = `month:${String(year).padStart(4, '0')}-${String(month + 1).padStart(2, '0')}`;
  return {
    place: { key, kind: 'month', rank: MONTH_RANK - (MONTHS * year + month) },
    from: instantOfClock(Date.UTC(year, month, 1), zone),
    to: Math.min(instantOfClock(Date.UTC(year, month + 1, 1), zone), before),
  };
}

/**
 * Returns a function that finds the group for a time, for example "Yesterday". The start and end of each group are
 * calculated only once, because time zones make this slow.
 */
function placesByDay(now: number, zone: string): (time: number) => Place {
  const startOf = (daysAgo: number) =>
    instantOfClock((Math.floor(zonedClock(now, zone) / DAY_MS) - daysAgo) * DAY_MS, zone);
  const [day, dayBefore, weekBefore] = [startOf(0), startOf(1), startOf(6)];
  const spans: Span[] = [
    { place: today, from: day, to: Number.POSITIVE_INFINITY },
    { place: yesterday, from: dayBefore, to: day },
    { place: week, from: weekBefore, to: dayBefore },
  ];
  let last: Span | undefined;
  return (time) => {
    const holdsTime = ({ from, to }: Span) => time >= from && time < to;
    if (last && holdsTime(last)) return last.place;
    last = spans.find(holdsTime);
    if (!last) {
      last = monthSpan(zonedClock(time, zone), zone, weekBefore);
      spans.push(last);
    }
    return last.place;
  };
}

function monthLabel(time: number, now: number, zone: string): string {
  const yearOf = (instant: number) => formatInZone(instant, zone, { year: 'numeric' });
  const label = formatInZone(time, zone, {
    month: 'long',
    ...(yearOf(time) !== yearOf(now) && { year: 'numeric' }),
  });
  return label.charAt(0).toLocaleUpperCase(translator.language) + label.slice(1);
}

const labels: Partial<Record<MeetingGroup['kind'], string>> = {
  pinned: 'ai_notepad_group_pinned',
  today: 'ai_notepad_group_today',
  yesterday: 'ai_notepad_group_yesterday',
  week: 'ai_notepad_group_previous_7_days',
};

/** Groups the notes of a list under headings by their date. Within a group, the order stays the same. */
export function groupMeetings(meetings: readonly NotepadMeeting[], options: GroupOptions): MeetingGroup[] {
  const { sort, grouped, now = Date.now(), zone = getUserTimeZone() } = options;
  if (!grouped) return [{ key: 'all', kind: 'rest', label: null, meetings: [...meetings] }];
  const placeOf = placesByDay(now, zone);
  const groups = new Map<string, MeetingGroup & { rank: number }>();
  for (const note of meetings) {
    const time = sort === 'title' ? null : meetingSortDate(note, sort);
    const place = isMeetingPinned(note) ? pinned : time === null ? rest : placeOf(time);
    const known = groups.get(place.key);
    if (known) known.meetings.push(note);
    else {
      const key = labels[place.kind] ?? (sort === 'title' ? 'ai_notepad_group_notes' : 'ai_notepad_group_earlier');
      const label = place.kind === 'month' && time !== null ? monthLabel(time, now, zone) : translator.__(key);
      groups.set(place.key, { ...place, label, meetings: [note] });
    }
  }
  const sorted = [...groups.values()].sort((one, other) => one.rank - other.rank);
  if (sorted.length === 1 && sorted[0]?.kind === 'rest') sorted[0].label = null;
  return sorted;
}

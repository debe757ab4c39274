import type { Id } from '../../server/endpoints/pathParts';
import { noteStatusChipKind, showsStatusChip } from '../controls/NoteStatusChip';
import { resolveServerMeetingId } from '../outbox/serverIds';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { MeetingGroup } from './groupMeetings';

/**
 * Heights of the parts of a row in pixels. They must match the style sheets. `found` is the line with a search match,
 * and `mark` the line with the status.
 */
const heights = { heading: 36, title: 36, found: 32, mark: 22 } as const;

interface LaidRow {
  id: string;
  /** Pixels from the top of the first group. */
  top: number;
  height: number;
}

export interface PositionedGroup {
  group: MeetingGroup;
  top: number;
  height: number;
  /** Number of rows in the groups above. */
  rowsBefore: number;
  /**
   * Returns where the row with this index begins, in pixels from the top of the first group. For the index after the
   * last row, returns where the last row ends.
   */
  topOf: (at: number) => number;
}

export interface ListLayout {
  groups: readonly PositionedGroup[];
  height: number;
  /** IDs of all rows, from the first to the last. */
  ids: readonly string[];
}

type IsFoundBelow = (note: NotepadMeeting) => boolean;

function rowHeight(note: NotepadMeeting, isFoundBelow: IsFoundBelow | null): number {
  const mark = showsStatusChip(noteStatusChipKind(note.status)) ? heights.mark : 0;
  return heights.title + mark + (isFoundBelow?.(note) ? heights.found : 0);
}

/** Calculates where each row begins. Measuring isn't possible, because only the visible rows are rendered. */
function rowTops(meetings: readonly NotepadMeeting[], start: number, isFoundBelow: IsFoundBelow | null): number[] {
  const tops = [start];
  for (const note of meetings) tops.push((tops.at(-1) ?? start) + rowHeight(note, isFoundBelow));
  return tops;
}

/** Returns the position of each row, so that only the visible ones have to be rendered. */
export function layOutList(groups: readonly MeetingGroup[], isFoundBelow: IsFoundBelow | null): ListLayout {
  const ids: string[] = [];
  let top = 0;
  const laid = groups.map((group): PositionedGroup => {
    const tops = rowTops(group.meetings, top + (group.label === null ? 0 : heights.heading), isFoundBelow);
    const end = tops.at(-1) ?? top;
    const laidGroup = { group, top, height: end - top, rowsBefore: ids.length, topOf: (at: number) => tops[at] ?? top };
    for (const { id } of group.meetings) ids.push(String(id));
    top = end;
    return laidGroup;
  });
  return { groups: laid, height: top, ids };
}

function laidRow({ ids }: ListLayout, { rowsBefore, topOf }: PositionedGroup, at: number): LaidRow {
  return { id: ids[rowsBefore + at] ?? '', top: topOf(at), height: topOf(at + 1) - topOf(at) };
}

function findRow({ groups, ids }: ListLayout, id: string | null) {
  const place = id === null ? -1 : ids.indexOf(id);
  const laid = place < 0 ? undefined : groups.findLast(({ rowsBefore }) => rowsBefore <= place);
  return laid && { laid, at: place - laid.rowsBefore };
}

export function rowWithId(layout: ListLayout, id: string | null): LaidRow | undefined {
  const found = findRow(layout, id);
  return found && laidRow(layout, found.laid, found.at);
}

export function noteWithId(layout: ListLayout, id: string | null): NotepadMeeting | undefined {
  const found = findRow(layout, id);
  return found?.laid.group.meetings[found.at];
}

/** Returns the current ID of a note, because the server replaces the ID of a new note. */
export const currentNoteId = (id: Id): string => String(resolveServerMeetingId(id));

/** True when no row has moved. New rows may have been added at the end. */
export function isLayoutUnchanged(before: ListLayout, latest: ListLayout): boolean {
  const isInPlace = ({ group, topOf }: PositionedGroup, at: number) => {
    const now = latest.groups[at];
    // Compares where each row begins, and where the last row ends.
    const isSameTop = (_: unknown, row: number) => now?.topOf(row) === topOf(row);
    return now?.group.key === group.key && [...group.meetings, null].every(isSameTop);
  };
  const isThere = (id: string, at: number) => id === latest.ids[at] || currentNoteId(id) === latest.ids[at];
  return before.ids.every(isThere) && before.groups.every(isInPlace);
}

/** Returns the first row that ends below this position. */
export function firstRowBelow(layout: ListLayout, top: number): LaidRow | undefined {
  const laid = layout.groups.find((each) => each.top + each.height > top);
  const at = laid?.group.meetings.findIndex((_, place) => laid.topOf(place + 1) > top);
  return laid && at !== undefined && at >= 0 ? laidRow(layout, laid, at) : undefined;
}

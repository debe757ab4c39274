import type { MeetingGroup } from './groupMeetings';

/** As the style sheets have them. */
export const rowHeights = { heading: 36, row: 36, foundRow: 68 } as const;

export interface LaidRow {
  id: string;
  /** From the top of all groups. */
  top: number;
  height: number;
}

export interface LaidGroup {
  group: MeetingGroup;
  top: number;
  height: number;
  /** In the order of the group's notes. */
  rows: LaidRow[];
}

export interface ListLayout {
  groups: LaidGroup[];
  height: number;
  byId: ReadonlyMap<string, LaidRow>;
  ids: readonly string[];
}

/** Where each row stands, so that only those that are seen need to be drawn. */
export function layOutList(
  groups: readonly MeetingGroup[],
  isTall: (note: MeetingGroup['meetings'][number]) => boolean,
) {
  const byId = new Map<string, LaidRow>();
  let top = 0;
  const laid = groups.map((group): LaidGroup => {
    const start = top;
    if (group.label !== null) top += rowHeights.heading;
    const rows = group.meetings.map((note) => {
      const row = { id: String(note.id), top, height: isTall(note) ? rowHeights.foundRow : rowHeights.row };
      top += row.height;
      byId.set(row.id, row);
      return row;
    });
    return { group, top: start, height: top - start, rows };
  });
  return { groups: laid, height: top, byId, ids: [...byId.keys()] } satisfies ListLayout;
}

/** The first row that ends below a height. */
export function firstRowBelow({ groups }: ListLayout, top: number): LaidRow | undefined {
  const group = groups.find((each) => each.top + each.height > top);
  return group?.rows.find((row) => row.top + row.height > top);
}

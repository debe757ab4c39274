import { translator } from '../../foundation/text/translator';
import { MAX_MEMBER_IMPORT_FILE_BYTES } from '../../server/chatAdapters/memberImport';
import type { ImportPerson, ImportRow, MemberImportPreview } from '../../server/chatAdapters/records';

export type ImportPurpose = 'room' | 'channel' | 'conversation';

/** The user's choices after the server has looked up the people in an imported list. */
export interface ImportSelection {
  /** Indexes of the selected rows that clearly match one person. */
  ticked: ReadonlySet<number>;
  /** Keyed by row index: the ID of the selected person, for rows that don't clearly match one person. */
  picked: ReadonlyMap<number, number>;
  /** Name of the selected list if the imported text contains several. Empty when all are selected. */
  list: string;
  useName: boolean;
  useSettings: boolean;
  usePhoto: boolean;
}

/** Returns the reason why a text can't be imported. Null when it can. */
export function checkImportText(text: string): string | null {
  if (!text.trim()) return translator.__('chat_import_blank');
  const size = new TextEncoder().encode(text).length;
  return size > MAX_MEMBER_IMPORT_FILE_BYTES ? translator.__('chat_import_too_large') : null;
}

/**
 * For each uncertain line of an imported list, preselects the person if there is only one match and this person can be
 * added.
 */
function defaultImportPicks({ rows }: MemberImportPreview): Map<number, number> {
  const picks = new Map<number, number>();
  for (const { status, index, candidates } of rows) {
    const [only] = candidates;
    if (status === 'pick' && candidates.length === 1 && only?.available) picks.set(index, only.id);
  }
  return picks;
}

export const rowsOfImportList = ({ rows }: MemberImportPreview, list: string): ImportRow[] =>
  list ? rows.filter(({ given }) => given.list === list) : rows;

const readyRows = (rows: readonly ImportRow[]) => rows.filter(({ status }) => status === 'ready');
const indexesOf = (rows: readonly ImportRow[]) => new Set(rows.map(({ index }) => index));

export const newImportSelection = (review: MemberImportPreview, purpose: ImportPurpose): ImportSelection => ({
  ticked: indexesOf(readyRows(review.rows)),
  picked: defaultImportPicks(review),
  list: '',
  useName: purpose === 'channel',
  useSettings: true,
  usePhoto: review.photo?.status === 'ready' && !review.photo.looksDefault,
});

/**
 * Called when the user selects another list in the imported text. Selects all clear matches in it, and forgets choices
 * for other lists.
 */
export function selectionForImportList(
  review: MemberImportPreview,
  selection: ImportSelection,
  list: string,
): ImportSelection {
  const rows = rowsOfImportList(review, list);
  const inList = indexesOf(rows);
  return {
    ...selection,
    list,
    ticked: indexesOf(readyRows(rows)),
    picked: new Map([...selection.picked].filter(([index]) => inList.has(index))),
  };
}

export const importListName = ({ list }: MemberImportPreview): string => list.channelName || list.name;

export const hasImportSettings = ({ settings }: MemberImportPreview): boolean =>
  settings !== null && settings.carried.length + settings.notCarried.length > 0;

/** Returns each selected person once. People who clearly match a line come first. */
export function pickedImportPeople(review: MemberImportPreview, selection: ImportSelection): ImportPerson[] {
  const rows = rowsOfImportList(review, selection.list);
  const ready = readyRows(rows).flatMap(({ index, person }) => (person && selection.ticked.has(index) ? [person] : []));
  const picked = rows.flatMap(({ status, index, candidates }) => {
    const id = status === 'pick' ? selection.picked.get(index) : undefined;
    return id === undefined ? [] : candidates.filter((each) => each.id === id && each.available);
  });
  const people = new Map<number, ImportPerson>();
  for (const { id, name, detail } of [...ready, ...picked]) if (!people.has(id)) people.set(id, { id, name, detail });
  return [...people.values()];
}

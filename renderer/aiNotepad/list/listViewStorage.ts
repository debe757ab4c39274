import { isRecord } from '../../../common/isRecord';
import type { Id } from '../../server/endpoints/pathParts';

const LIST_VIEW_STORED = 'aiNotepad.listView';
const MAX_QUERY_CHARS = 200;

const views = ['all', 'meetings', 'shared', 'trash'] as const;
const surfaces = ['my_action_items', 'settings'] as const;
const sorts = ['edited', 'created', 'title'] as const;

/**
 * What the user has selected in the notepad's navigation: a list of notes, a notebook, the action items or the
 * settings.
 */
export type ListSelection =
  | { kind: 'view'; key: (typeof views)[number] }
  | { kind: 'surface'; key: (typeof surfaces)[number] }
  | { kind: 'notebook'; id: Id };

export type ListSort = (typeof sorts)[number];

export interface ListView {
  selection: ListSelection;
  query: string;
  sort: ListSort;
  openNoteId: Id | null;
}

export const defaultListView: Readonly<ListView> = Object.freeze({
  selection: Object.freeze({ kind: 'view', key: 'all' } as const),
  query: '',
  sort: 'edited',
  openNoteId: null,
});

const isId = (value: unknown): value is Id =>
  typeof value === 'string' ? value.trim() !== '' : Number.isFinite(value as number);

function toSelection(value: unknown): ListSelection {
  if (isRecord(value)) {
    const { kind, key, id } = value;
    const view = views.find((name) => name === key);
    if (kind === 'view' && view) return { kind, key: view };
    const surface = surfaces.find((name) => name === key);
    if (kind === 'surface' && surface) return { kind, key: surface };
    if (kind === 'notebook' && isId(id)) return { kind, id };
  }
  return defaultListView.selection;
}

/** Returns the list's filter, search and order from the last run. Null if they belong to another user. */
export function readListView(userId: Id | null | undefined): ListView | null {
  if (!userId) return null;
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(LIST_VIEW_STORED) ?? 'null');
    if (!isRecord(stored) || stored.v !== 1 || String(stored.userId) !== String(userId)) return null;
    const { selection, query, sort, openNoteId } = isRecord(stored.view) ? stored.view : {};
    return {
      selection: toSelection(selection),
      query: typeof query === 'string' && query.length <= MAX_QUERY_CHARS ? query : '',
      sort: sorts.find((name) => name === sort) ?? 'edited',
      openNoteId: isId(openNoteId) ? openNoteId : null,
    };
  } catch {
    return null;
  }
}

export function saveListView(userId: Id | null | undefined, view: ListView): void {
  if (!userId) return;
  try {
    localStorage.setItem(LIST_VIEW_STORED, JSON.stringify({ v: 1, userId: String(userId), view }));
  } catch {
    // If local storage is full or blocked, the app only forgets the list's filter, search and order, and which note was
    // open.
  }
}

export function sameListSelection(one: ListSelection, other: ListSelection): boolean {
  if (one.kind === 'notebook') return other.kind === 'notebook' && String(one.id) === String(other.id);
  return one.kind === other.kind && one.key === other.key;
}

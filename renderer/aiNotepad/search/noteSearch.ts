import { decodeNoteEntities } from '../../foundation/messageText/htmlEntities';
import { isMeetingPinned } from '../notepadSelectors';
import type { NotepadMeeting } from '../records/meetingRecords';

/** Removes differences in accents, case and spaces. */
export const foldSearchText = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/\s+/g, ' ')
    .trim();

export const searchTokensOf = (text: string): string[] => foldSearchText(text).split(' ').filter(Boolean);

/** Returns the text of a note. Line breaks become spaces, so that the words of two lines don't run together. */
export const htmlToSearchText = (html: string): string =>
  decodeNoteEntities(
    html.replace(/<br\b[^>]*>|<\/(?:p|li|h\d|blockquote|div)\b[^>]*>/gi, ' ').replace(/<[^<>]*>/g, ''),
  );

/** The searchable text of each note. A changed note is a new object, so its text is calculated again. */
const noteSearchTextMemo = new WeakMap<NotepadMeeting, string>();

function searchTextOf(note: NotepadMeeting): string {
  const known = noteSearchTextMemo.get(note);
  if (known !== undefined) return known;
  const { title, excerpt, notes_html: html, notes } = note;
  const text = [title, excerpt, html ? htmlToSearchText(html) : notes].filter((part) => typeof part === 'string');
  const folded = foldSearchText(text.join(' '));
  noteSearchTextMemo.set(note, folded);
  return folded;
}

/** True when the note contains all search terms. */
export const noteMatchesQuery = (note: NotepadMeeting, terms: readonly string[]): boolean =>
  terms.every((term) => searchTextOf(note).includes(term));

export function filterNotesByQuery(notes: readonly NotepadMeeting[], query: string): NotepadMeeting[] {
  const terms = searchTokensOf(query);
  return notes.filter((note) => noteMatchesQuery(note, terms));
}

/** Milliseconds since the epoch; 0 for an invalid time. */
export const noteTimeOf = (note: NotepadMeeting, field: 'created_at' | 'updated_at'): number =>
  Date.parse(note[field] ?? '') || 0;

/** Returns the notes that the user can edit. Pinned ones come first, then the most recently edited. */
export const editableNotesByRecency = (notes: Iterable<NotepadMeeting>): NotepadMeeting[] =>
  [...notes]
    .filter((note) => !note.deleted_at && note.can_edit !== false)
    .sort(
      (one, other) =>
        Number(isMeetingPinned(other)) - Number(isMeetingPinned(one)) ||
        noteTimeOf(other, 'updated_at') - noteTimeOf(one, 'updated_at'),
    );

interface Shown {
  ids: string[];
  rows: NotepadMeeting[];
}

/**
 * Keeps the order of the notes that the user already sees. Other results are added at the end, or directly below the
 * pinned notes if they are pinned too.
 */
export function keepShownOrder(shown: readonly string[], found: readonly NotepadMeeting[]): Shown {
  const left = new Map(found.map((note) => [String(note.id), note]));
  const rows: NotepadMeeting[] = [];
  for (const id of shown) {
    const note = left.get(id);
    if (note) rows.push(note);
    left.delete(id);
  }
  for (const note of left.values())
    if (isMeetingPinned(note)) rows.splice(rows.findLastIndex(isMeetingPinned) + 1, 0, note);
    else rows.push(note);
  return { ids: rows.map(({ id }) => String(id)), rows };
}

/** The server only searches for texts of at least this length. */
const LEAST_QUERY_CHARS = 2;

/** Combines the notes that a search has found on this device with those that the server has found. */
export function mergeNoteSearchResults({
  query,
  pool,
  serverRows,
  answeredQuery,
  shown,
}: {
  query: string;
  pool: readonly NotepadMeeting[];
  serverRows: readonly NotepadMeeting[];
  /** Search text for which the server has returned `serverRows`. */
  answeredQuery: string | null;
  shown: readonly string[];
}): Shown & { pending: boolean } {
  const typed = query.trim();
  const local = filterNotesByQuery(pool, typed);
  const isSearched = typed.length >= LEAST_QUERY_CHARS;
  const hasResponse = isSearched && answeredQuery?.trim() === typed;
  const known = new Set(local.map(({ id }) => String(id)));
  const further = hasResponse ? serverRows.filter(({ id }) => !known.has(String(id))) : [];
  return { ...keepShownOrder(shown, [...local, ...further]), pending: isSearched && !hasResponse };
}

import { decodeNoteEntities } from '../../foundation/messageText/htmlEntities';
import { isMeetingPinned } from '../notepadSelectors';
import type { NotepadMeeting } from '../records/meetingRecords';

/** Spellings that people take for the same: accents, capitals and spaces don't count. */
export const foldSearchText = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/\s+/g, ' ')
    .trim();

export const searchTokensOf = (text: string): string[] => foldSearchText(text).split(' ').filter(Boolean);

/** The words of a note. Those of two lines never run together. */
export const htmlToSearchText = (html: string): string =>
  decodeNoteEntities(
    html.replace(/<br\b[^>]*>|<\/(?:p|li|h\d|blockquote|div)\b[^>]*>/gi, ' ').replace(/<[^<>]*>/g, ''),
  );

/** The folded words of each note. A changed note is another record, and is folded anew. */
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

/** Each term occurs somewhere in the note. */
export const noteMatchesQuery = (note: NotepadMeeting, terms: readonly string[]): boolean =>
  terms.every((term) => searchTextOf(note).includes(term));

export function filterNotesByQuery(notes: readonly NotepadMeeting[], query: string): NotepadMeeting[] {
  const terms = searchTokensOf(query);
  return notes.filter((note) => noteMatchesQuery(note, terms));
}

/** Milliseconds since the epoch; 0 for a time that can't be read. */
export const noteTimeOf = (note: NotepadMeeting, field: 'created_at' | 'updated_at'): number =>
  Date.parse(note[field] ?? '') || 0;

/** The notes that the person may write into, as they look for them: pinned ones first, then the last edited. */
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

/** Rows that the person sees keep their places: what is found later joins below, a pinned note below the pinned ones. */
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

/** The server searches for texts of this length and longer. */
const LEAST_QUERY_CHARS = 2;

/** What the notes of this device and the server's answer give together for the words typed so far. */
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
  /** The words for which the server's rows were found. */
  answeredQuery: string | null;
  shown: readonly string[];
}): Shown & { pending: boolean } {
  const typed = query.trim();
  const local = filterNotesByQuery(pool, typed);
  const isSearched = typed.length >= LEAST_QUERY_CHARS;
  const isAnswered = isSearched && answeredQuery?.trim() === typed;
  const known = new Set(local.map(({ id }) => String(id)));
  const further = isAnswered ? serverRows.filter(({ id }) => !known.has(String(id))) : [];
  return { ...keepShownOrder(shown, [...local, ...further]), pending: isSearched && !isAnswered };
}

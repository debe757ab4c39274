import { collapseSpaces } from '../../../common/collapseSpaces';
import { type NotepadMeeting, SearchMatch } from '../records/meetingRecords';
import { foldSearchText, htmlToSearchText, noteMatchesQuery, searchTokensOf } from '../search/noteSearch';

/** Start and end of a match, counted in code points, so that most emoji are one. */
export type TextRange = SearchMatch['ranges'][number];

const SNIPPET_CHARS = 160;
const CHARS_BEFORE_HIT = 50;
/** With more text before the match, the two lines of a narrow row would end before the match. */
const SHOWN_BEFORE_HIT = 20;

const fold = (character: string) =>
  character
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/\s/g, ' ');

/** Returns where the search terms occur in a text, regardless of accents and capitals. */
export function findMatchRanges(text: string, terms: readonly string[]): TextRange[] {
  if (!text || !terms.length) return [];
  let folded = '';
  /** For each UTF-16 unit of `folded`, the index of its character in the original text. */
  const origins: number[] = [];
  for (const [at, character] of [...text].entries()) {
    const piece = fold(character);
    folded += piece;
    for (let unit = 0; unit < piece.length; unit++) origins.push(at);
  }
  return terms.filter(Boolean).flatMap((term) => {
    const found: TextRange[] = [];
    for (let at = folded.indexOf(term); at >= 0; at = folded.indexOf(term, at + term.length))
      found.push([origins[at] as number, (origins[at + term.length - 1] as number) + 1]);
    return found;
  });
}

/** Returns the words around the first search match. Null when nothing matches. */
export function matchSnippet(text: string, terms: readonly string[]): Omit<SearchMatch, 'field'> | null {
  const whole = collapseSpaces(text);
  const ranges = findMatchRanges(whole, terms);
  if (!ranges.length) return null;
  const characters = [...whole];
  const start = Math.max(0, Math.min(...ranges.map(([first]) => first)) - CHARS_BEFORE_HIT);
  const end = Math.min(characters.length, start + SNIPPET_CHARS);
  const cut = characters.slice(start, end).join('');
  const snippet = `${start > 0 ? '…' : ''}${cut}${end < characters.length ? '…' : ''}`;
  return { snippet, ranges: findMatchRanges(snippet, terms) };
}

/** Shortens the text before the first match, so that the match is visible in a narrow list. */
export function shortenStart({ snippet, ranges }: Omit<SearchMatch, 'field'>): Omit<SearchMatch, 'field'> {
  const cut = Math.min(...ranges.map(([start]) => start)) - SHOWN_BEFORE_HIT;
  if (!ranges.length || cut <= 1) return { snippet, ranges };
  const moved = ranges.map(([start, end]): TextRange => [start - cut + 1, end - cut + 1]);
  return { snippet: `…${[...snippet].slice(cut).join('')}`, ranges: moved };
}

function serverMatch({ match, match_query: matchQuery }: NotepadMeeting, query: string): SearchMatch | null {
  return match && matchQuery?.trim() === query.trim() ? (SearchMatch.safeParse(match).data ?? null) : null;
}

/**
 * Returns where a search has found its terms in a note. If the server hasn't reported that, this device searches the
 * title and the text.
 */
export function meetingSearchMatch(note: NotepadMeeting, query: string): SearchMatch | null {
  const terms = searchTokensOf(query);
  if (!terms.length) return null;
  const known = serverMatch(note, query);
  if (known) return known;
  const title = note.title ?? '';
  const inTitle = findMatchRanges(title, terms);
  if (inTitle.length) return { field: 'title', snippet: title, ranges: inTitle };
  const { notes_html: html, notes, excerpt } = note;
  const inText =
    matchSnippet(excerpt ?? '', terms) ?? matchSnippet(html ? htmlToSearchText(html) : (notes ?? ''), terms);
  return inText && { field: 'notes', ...inText };
}

/**
 * True when the row shows a search match below the note's title, on an extra line. Called for every row, so it must be
 * fast.
 */
export function isFoundBelowTitle(note: NotepadMeeting, query: string, terms: readonly string[]): boolean {
  const known = serverMatch(note, query);
  if (known) return known.field !== 'title';
  const title = foldSearchText(note.title ?? '');
  return !terms.some((term) => title.includes(term)) && noteMatchesQuery(note, terms);
}

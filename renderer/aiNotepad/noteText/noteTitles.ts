import { collapseSpaces } from '../../../common/collapseSpaces';
import { cutAtWord, cutText } from '../../../common/cutText';
export const maxNotebookTitleChars = 120;
export const maxMeetingTitleChars = 500;

const DERIVED_TITLE_CHARS = 120;
const EXCERPT_CHARS = 90;

const firstBlock = /^\s*<(h[1-6]|p|div|li|blockquote)\b[^>]*>([\s\S]*?)<\/\1\s*>/i;
const blockEnd = /<br\s*\/?>|<\/(?:p|div|li|h[1-6]|blockquote|tr)\s*>/gi;
const entities: ReadonlyArray<[RegExp, string]> = [
  [/&nbsp;/gi, ' '],
  [/&amp;/gi, '&'],
  [/&lt;/gi, '<'],
  [/&gt;/gi, '>'],
  [/&quot;/gi, '"'],
  [/&#39;/gi, "'"],
];

const stripTags = (html: string) => html.replace(blockEnd, ' ').replace(/<[^<>]*>/g, '');
const decode = (text: string) => entities.reduce((left, [entity, sign]) => left.replace(entity, sign), text);
const plainText = (html: string) => collapseSpaces(decode(stripTags(html)));

/** What the list shows of a note whose title nobody has typed: its first line. */
export function noteTitleFromHtml(html: string | null | undefined): string {
  const note = html?.trim() ?? '';
  const title = plainText(firstBlock.exec(note)?.[2] ?? note);
  return title.length > DERIVED_TITLE_CHARS ? `${cutText(title, DERIVED_TITLE_CHARS).trimEnd()}…` : title;
}

/** The text says no more than the title; the title may be cut. */
export function textMatchesTitle(text: string | null | undefined, title: string | null | undefined): boolean {
  const said = collapseSpaces(decode(text ?? '')).toLowerCase();
  const named = collapseSpaces(title ?? '').toLowerCase();
  if (!said || !named) return false;
  if (said === named) return true;
  const cut = /^(.*?)\s*(?:…|\.\.\.)$/.exec(named)?.[1];
  return Boolean(cut) && said.startsWith(cut as string);
}

/** What the server calls a note that nobody has named. */
const MADE_UP_TITLE = /^untitled(?:\s+(?:note|meeting))?$/i;

/** The server's rows have null for no title. */
export const isNamed = (title: string | null | undefined): title is string =>
  Boolean(title?.trim()) && !MADE_UP_TITLE.test(title?.trim() ?? '');

interface Titled {
  title?: string | null;
  notes_html?: string | null;
}

/** A title that was the first line follows that line. The server does the same, but may tell of it too early. */
export function titleAfter(known: Titled | undefined, html: string): string | undefined {
  const isFirstLine = textMatchesTitle(noteTitleFromHtml(known?.notes_html), known?.title);
  return (isFirstLine && noteTitleFromHtml(html)) || (known?.title ?? undefined);
}

/** What the list calls a note whose words the server doesn't have yet. */
export const titleWhileUnsent = (known: Titled | undefined, html: string): string | undefined =>
  (!isNamed(known?.title) && noteTitleFromHtml(html)) || titleAfter(known, html);

/** The preview line below a title, which doesn't say the title again. */
export function noteExcerptFromHtml(
  html: string | null | undefined,
  title: string | null | undefined,
  max: number = EXCERPT_CHARS,
): string {
  const note = html?.trim() ?? '';
  const first = firstBlock.exec(note);
  const isTitle = first !== null && textMatchesTitle(collapseSpaces(stripTags(first[2] ?? '')), title);
  const text = plainText(isTitle ? note.slice(first[0].length) : note);
  return cutAtWord(text, max);
}

export function sameNotebookTitle(one: string, other: string): boolean {
  return collapseSpaces(one).toLocaleLowerCase() === collapseSpaces(other).toLocaleLowerCase();
}

export const hasWordCharacter = (text: string): boolean => /[\p{L}\p{N}]/u.test(text);

import { collapseSpaces } from '../../../common/collapseSpaces';
import { cutAtWord, cutText } from '../../../common/cutText';
export const maxNotebookTitleChars = 120;
export const maxMeetingTitleChars = 500;

const DERIVED_TITLE_CHARS = 120;
const EXCERPT_CHARS = 90;

const emptyLine = String.raw`<(?:p|h[1-6])\b[^>]*>(?:<br\s*/?>)?</(?:p|h[1-6])>\s*`;
const listStart = String.raw`<[ou]l\b[^>]*>`;
/** The first block with text, or the first item of a list without its sub-items. */
const firstBlock = new RegExp(
  String.raw`^\s*(?:${emptyLine})*(?:${listStart}\s*)?<(h[1-6]|p|div|li|blockquote)\b[^>]*>([\s\S]*?)(?:</\1\s*>|(?=${listStart}))`,
  'i',
);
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

/** Returns the first line, which the list shows as title when the user hasn't typed one. */
export function noteTitleFromHtml(html: string | null | undefined): string {
  const note = html?.trim() ?? '';
  const title = plainText(firstBlock.exec(note)?.[2] ?? note);
  return title.length > DERIVED_TITLE_CHARS ? `${cutText(title, DERIVED_TITLE_CHARS).trimEnd()}…` : title;
}

/** True when the text equals the title. If the title was shortened, the text only has to start with it. */
export function textMatchesTitle(text: string | null | undefined, title: string | null | undefined): boolean {
  const said = collapseSpaces(decode(text ?? '')).toLowerCase();
  const named = collapseSpaces(title ?? '').toLowerCase();
  if (!said || !named) return false;
  if (said === named) return true;
  const cut = /^(.*?)\s*(?:…|\.\.\.)$/.exec(named)?.[1];
  return Boolean(cut) && said.startsWith(cut as string);
}

/** Placeholder titles that the server gives to notes without a title. */
const MADE_UP_TITLE = /^untitled(?:\s+(?:note|meeting))?$/i;

/** False for a missing title, and for a placeholder such as "Untitled note". */
export const isNamed = (title: string | null | undefined): title is string =>
  Boolean(title?.trim()) && !MADE_UP_TITLE.test(title?.trim() ?? '');

interface Titled {
  title?: string | null;
  notes_html?: string | null;
}

/**
 * Returns the title of a note whose text has changed. If the title was the first line, the new first line replaces it.
 */
export function titleAfter(known: Titled | undefined, html: string): string | undefined {
  const isFirstLine = textMatchesTitle(noteTitleFromHtml(known?.notes_html), known?.title);
  return (isFirstLine && noteTitleFromHtml(html)) || (known?.title ?? undefined);
}

/** Title in the list for a note whose text has changed, until the server sends the new title. */
export const titleWhileUnsent = (known: Titled | undefined, html: string): string | undefined =>
  (!isNamed(known?.title) && noteTitleFromHtml(html)) || titleAfter(known, html);

/** Preview of the text in the list. Skips the first line if it repeats the title. */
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

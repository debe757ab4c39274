import { STARRED, STRUCK, UNDERSCORED } from './emphasis';

const starred = [new RegExp(STARRED, 'g'), '$<starred>'] as const;
const underscored = [new RegExp(UNDERSCORED, 'g'), '$<underscored>'] as const;

/** The replacements that remove Markdown. Their order matters, because each one changes the text for the next. */
const steps: ReadonlyArray<readonly [RegExp, string]> = [
  [/^ {0,3}#{1,6}\s+/gm, ''],
  [/^ {0,3}(?:>|&gt;)(?![\d.:;_<>=^])\s?/gm, ''],
  [/^ {0,3}(?:[-*_][ \t]*){3,}$/gm, ''],
  // A number only belongs to a list if the list begins with "1.". Otherwise, it may be a date, such as "24. December".
  [/^[ \t]*(?:[-*+]|\d{1,3}[.)](?<=^[ \t]*1[.)][\s\S]*))\s+/gm, ''],
  [/```[a-z]*\n?/gi, ''],
  [/!\[([^\][]*)\]\([^)]{0,1000}\)/g, '$1'],
  // Skips the markup of people and groups, because some callers replace it with names afterwards.
  [/(?<!@)\[([^\][]+)\]\((?!mention:)[^)]{0,1000}\)/g, '$1'],
  // The steps for bold and italic text run twice, because formatted text can contain other formatting.
  starred,
  underscored,
  [new RegExp(STRUCK, 'g'), '$<struck>'],
  starred,
  underscored,
  [/`([^`\n]+)`/g, '$1'],
  [/[\r\n\t]+/g, ' '],
  [/ {2,}/g, ' '],
];

/**
 * Texts without any of these characters need no change. This quick check saves time when the app starts and reads
 * thousands of texts.
 */
const MARKS = /[*_~`#>[\r\n\t]|&gt;| {2}|^\s*(?:-[\s-]|(?:\+|\d+[.)])\s)/;

/** Returns a message on one line and without formatting, for previews and notifications. */
export function markdownToPlainText(text: string | null | undefined): string {
  if (!text || !MARKS.test(text)) return text?.trim() ?? '';
  return steps.reduce((plain, [pattern, replacement]) => plain.replace(pattern, replacement), text).trim();
}

import { STARRED, STRUCK, UNDERSCORED } from './emphasis';

const starred = [new RegExp(STARRED, 'g'), '$<starred>'] as const;
const underscored = [new RegExp(UNDERSCORED, 'g'), '$<underscored>'] as const;

/** In this order: each step finds only what the earlier ones left. */
const steps: ReadonlyArray<readonly [RegExp, string]> = [
  [/^ {0,3}#{1,6}\s+/gm, ''],
  [/^ {0,3}(?:>|&gt;)\s?/gm, ''],
  [/^ {0,3}(?:[-*_][ \t]*){3,}$/gm, ''],
  [/^[ \t]*(?:[-*+]|\d{1,3}[.)])\s+/gm, ''],
  [/```[a-z]*\n?/gi, ''],
  [/!\[([^\][]*)\]\([^)]{0,1000}\)/g, '$1'],
  // The markup of people and groups stays: whoever shows the text puts the current names in.
  [/(?<!@)\[([^\][]+)\]\((?!mention:)[^)]{0,1000}\)/g, '$1'],
  // Once more for what stands within other marks.
  starred,
  underscored,
  [new RegExp(STRUCK, 'g'), '$<struck>'],
  starred,
  underscored,
  [/`([^`\n]+)`/g, '$1'],
  [/[\r\n\t]+/g, ' '],
  [/ {2,}/g, ' '],
];

/** Most texts hold nothing that a step would find, and a start reads thousands of them. */
const MARKS = /[*_~`#>[\r\n\t]|&gt;| {2}|^\s*(?:-[\s-]|(?:\+|\d+[.)])\s)/;

/** A message on one line without its formatting, for previews and notifications. */
export function markdownToPlainText(text: string | null | undefined): string {
  if (!text || !MARKS.test(text)) return text?.trim() ?? '';
  return steps.reduce((plain, [pattern, replacement]) => plain.replace(pattern, replacement), text).trim();
}

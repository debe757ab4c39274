/** Marks around a stretch that begins and ends with something to see. */
const marked = (mark: string) => String.raw`${mark}(\S(?:.*?\S)?)${mark}`;

/** In this order: each step finds only what the earlier ones left. */
const steps: ReadonlyArray<readonly [RegExp, string]> = [
  [/^ {0,3}#{1,6}\s+/gm, ''],
  [/^ {0,3}>\s?/gm, ''],
  [/^ {0,3}(?:[-*_][ \t]*){3,}$/gm, ''],
  [/^[ \t]*(?:[-*+]|\d+\.)\s+/gm, ''],
  [/```[a-z]*\n?/gi, ''],
  [/!\[([^\][]*)\]\([^)]*\)/g, '$1'],
  // The markup of people and groups stays: whoever shows the text puts the current names in.
  [/(?<!@)\[([^\][]+)\]\((?!mention:)[^)]*\)/g, '$1'],
  [new RegExp(marked(String.raw`\*\*`), 'g'), '$1'],
  [new RegExp(String.raw`(?<!\w)${marked('__')}(?!\w)`, 'g'), '$1'],
  [new RegExp(marked(String.raw`\*`), 'g'), '$1'],
  [new RegExp(String.raw`(?<!\w)${marked('_')}(?!\w)`, 'g'), '$1'],
  [new RegExp(marked('`'), 'g'), '$1'],
  [/[\r\n\t]+/g, ' '],
  [/ {2,}/g, ' '],
];

/** A message on one line without its formatting, for previews and notifications. */
export const markdownToPlainText = (text: string | null | undefined): string =>
  steps.reduce((plain, [pattern, replacement]) => plain.replace(pattern, replacement), text ?? '').trim();

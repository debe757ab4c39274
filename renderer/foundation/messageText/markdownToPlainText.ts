import { hasChannelMentions } from './channelMentions';
import { AFTER_SIGN, STARRED, STRUCK, UNDERSCORED } from './emphasis';
import { desanitize } from './htmlEntities';
import { hasMarkdownSyntax } from './messageClassifier';

const starred = [new RegExp(STARRED, 'g'), '$<starred>'] as const;
const underscored = [new RegExp(UNDERSCORED, 'g'), '$<underscored>'] as const;

/** The replacements that remove Markdown. Their order matters, because each one changes the text for the next. */
const steps: ReadonlyArray<readonly [RegExp, string]> = [
  [/^ {0,3}#{1,6}\s+/gm, ''],
  [new RegExp(String.raw`^ {0,3}(?:>|&gt;)(?!${AFTER_SIGN})\s?`, 'gm'), ''],
  [/^ {0,3}([-*_])(?:[ \t]*\1){2,}[ \t]*$/gm, ''],
  // Removes the line of dashes between the header and the rows of a table.
  [/^ {0,3}\|? *:?-+:? *\|[-:| ]*$/gm, ''],
  // The numbers of a list are kept, because they may be dates, such as "24. December".
  [/^[ \t]*[-*+]\s+/gm, ''],
  [/```(?:[a-z]*\n)?/gi, ''],
  [/!\[([^\][]*)\]\([^)]{0,1000}\)/g, '$1'],
  // Skips the markup of people and groups, because some callers replace it with names afterwards.
  [/(?<!@)\[([^\][]+)\]\((?!mention:)[^)]{0,1000}\)/g, '$1'],
  // The steps for bold and italic text run twice, because formatted text can contain other formatting.
  starred,
  underscored,
  [new RegExp(STRUCK, 'g'), '$<struck>'],
  starred,
  underscored,
  [/` ?([^`\n]+?) ?`/g, '$1'],
  // Shared answers contain escaped characters, such as "C\#".
  [/(?<!¯)\\(?=[`*_[\]<>#~]|&[lg]t;)/g, ''],
];

/** Returns a message without its formatting, but with its line breaks. */
export function withoutFormatting(text: string): string {
  if (!hasMarkdownSyntax(desanitize(text)) && !hasChannelMentions(text)) return text;
  return steps.reduce((plain, [pattern, replacement]) => plain.replace(pattern, replacement), text);
}

/** Returns a message on one line and without formatting, for previews and notifications. */
export const markdownToPlainText = (text: string | null | undefined): string =>
  withoutFormatting(text ?? '')
    .replace(/\s+/g, ' ')
    .trim();

/** Returns the first line of a message that isn't empty, without its formatting. */
export const firstPlainLine = (text: string): string =>
  withoutFormatting(text)
    .split(/[\r\n]+/)
    .map((line) => line.replace(/\s+/g, ' ').trim())
    .find(Boolean) ?? '';

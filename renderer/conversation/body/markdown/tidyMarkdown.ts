import { AFTER_SIGN } from '../../../foundation/messageText/emphasis';

/**
 * Moves the three backticks at the end of code to a line of their own. Otherwise, Markdown would show the rest of the
 * message as code too.
 */
const closeCode = (text: string): string =>
  text.replace(/^`{3}[^`\n]*\n[\s\S]*?`{3}(?!\S)/gm, (code) => code.replace(/\n?`{3}$/, '\n```\n'));

const FENCED_CODE = /(^[ \t]*`{3}[\s\S]*?(?:^[ \t]*`{3}|$(?![\s\S])))/m;

/**
 * Ends a quote below its last line that begins with ">". Otherwise, Markdown would show the user's reply in the next line
 * as part of the quote.
 */
const endQuotes = (text: string): string => text.replace(/^ {0,3}>.*\n(?=[^\s>])/gm, '$&\n');

/** Matches the beginning of lines such as "- >100 orders" and "> 8. - 10. May". */
const NUMBERS = new RegExp(String.raw`^[ \t]*(?:(?:[->*+]|\d+[.)]) +)?(?:(?=>${AFTER_SIGN})|\d+(?=[.)] +- ))`, 'gm');

/** Keeps Markdown from showing ">100" as a quote, and "8. - 10. May" as a list in a list. */
const escapeNumbers = (text: string): string => text.replace(NUMBERS, '$&\\');

const ITEM = /^[ \t]*(?:[-*+]|\d+[.)])[ \t]/;
/** Matches "For Ben:", "**For Ben:**" and "**Ben**". */
const HEADING = /[:：*]\s*$/;

/**
 * Ends a list above the text that follows it, for example "Thanks!" or "For Ben:". Otherwise, Markdown would show this
 * text as part of the last item. Text between two items still belongs to the first one.
 */
function endLists(text: string): string {
  const lines = text.split('\n');
  let above: 'text' | 'items' | 'items with text' = 'text';
  const withEnds = lines.map((line, at) => {
    if (!line.trim()) above = 'text';
    else if (ITEM.test(line)) above = above === 'text' ? 'items' : above;
    else if (above === 'items' && /^\S/.test(line)) {
      const next = lines.slice(at + 1).find((other) => !other.trim() || ITEM.test(other));
      const isBelowList = !next?.trim() || HEADING.test(line);
      above = isBelowList ? 'text' : 'items with text';
      // Directly below a paragraph, "2. Tea" wouldn't begin a list.
      if (isBelowList) return ITEM.test(lines[at + 1] ?? '') ? `\n${line}\n` : `\n${line}`;
    }
    return line;
  });
  return withEnds.join('\n');
}

/** Prepares a text for Markdown, which is stricter than users and assistants are. Code is left as it is. */
export const tidyMarkdown = (text: string): string =>
  closeCode(text)
    .split(FENCED_CODE)
    .map((part, place) => (place % 2 === 1 ? part : endLists(endQuotes(escapeNumbers(part)))))
    .join('');

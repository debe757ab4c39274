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

/** Matches the beginning of lines such as "- >100 orders", "- 3. March" and "> 8. - 10. May". */
const NUMBERS = new RegExp(
  String.raw`^[ \t]*(?:(?:[-*+]|\d+[.)]) +\d+(?=[.)] )|(?:(?:[->*+]|\d+[.)]) +)?(?:(?=>${AFTER_SIGN})|\d+(?=[.)] +- )))`,
  'gm',
);

/** Keeps Markdown from showing ">100" as a quote, and "- 3. March" and "8. - 10. May" as a list in a list. */
const escapeNumbers = (text: string): string => text.replace(NUMBERS, '$&\\');

/**
 * Shows pros and cons such as "+ cheap" and "- loud" as they were typed. Markdown would turn both signs into the same
 * bullets.
 */
function keepSigns(text: string): string {
  if (!/^\+ /m.test(text)) return text;
  // Without an empty line, "+ Cons" would become part of the last item of an indented list above it.
  const withEnds = text.replace(/^([ \t]+[-*+] .*\n)(?=[-+] )/gm, '$1\n');
  return withEnds.replace(/^(?=[-+] )/gm, '\\');
}

/** Also matches an item without text, because the next word of an answer may not have arrived yet. */
const ITEM = /^[ \t]*(?:[-*+]|\d+[.)])(?:[ \t]|$)/;
/** Matches items that begin a list also directly below a paragraph. There, "24. December" is normal text. */
const FIRST_ITEM = /^[ \t]*(?:[-*+]|1[.)])[ \t]/;
/** Matches "For Ben:", "**For Ben:**" and "**Ben**". */
const HEADING = /[:：]\**\s*$|^\*\*[^*]+\*\*\s*$/;

/**
 * Ends a list above the text that follows it, for example "Thanks!" or "For Ben:". Otherwise, Markdown would show this
 * text as part of the last item. Text between two items still belongs to the first one.
 */
function endLists(text: string): string {
  const lines = text.split('\n');
  const hasItems = lines.some((line) => ITEM.test(line));
  let above: 'nothing' | 'text' | 'items' | 'items with text' = 'nothing';
  const withEnds = lines.map((line, at) => {
    if (!line.trim()) above = 'nothing';
    else if (above === 'nothing') above = ITEM.test(line) || (hasItems && /^\s/.test(line)) ? 'items' : 'text';
    else if (above === 'text') above = FIRST_ITEM.test(line) ? 'items' : 'text';
    else if (above === 'items' && /^\S/.test(line) && !ITEM.test(line)) {
      const next = lines.slice(at + 1).find((other) => !other.trim() || ITEM.test(other));
      const isBelowList = !next?.trim() || HEADING.test(line);
      const isAboveItem = ITEM.test(lines[at + 1] ?? '');
      if (!isBelowList) above = 'items with text';
      else above = isAboveItem ? 'nothing' : 'text';
      if (isBelowList) return isAboveItem ? `\n${line}\n` : `\n${line}`;
    }
    return line;
  });
  return withEnds.join('\n');
}

/** Prepares a text for Markdown, which is stricter than users and assistants are. Code is left as it is. */
export const tidyMarkdown = (text: string): string =>
  closeCode(text)
    .split(FENCED_CODE)
    .map((part, place) => (place % 2 === 1 ? part : endLists(endQuotes(keepSigns(escapeNumbers(part))))))
    .join('');

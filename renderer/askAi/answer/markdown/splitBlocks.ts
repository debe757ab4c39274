const FENCE = /^ {0,3}(`{3,}|~{3,})/;
const LIST_ITEM = /^\s*(?:[-+*]|\d{1,9}[.)])(?:\s|$)/;
/**
 * A link definition such as `[x]: /y`. Links anywhere in the text can use it, so a text with a definition is not split.
 */
const DEFINITION = /^ {0,3}\[[^\]\n]+\]:/m;

/**
 * Splits a Markdown text at blank lines into parts that can be parsed separately. Lists, code blocks and quotes are not
 * split. When the text grows, only the last part changes.
 */
export function splitBlocks(text: string): string[] {
  if (DEFINITION.test(text)) return [text];
  const blocks: string[] = [];
  let start = 0;
  let place = 0;
  let fence: string | null = null;
  let isAfterBlank = false;
  let hasList = false;
  for (const line of text.split('\n')) {
    const isBlank = line.trim() === '';
    const startsAnew = isAfterBlank && !isBlank && fence === null && !/^\s/.test(line);
    if (startsAnew && !(hasList && LIST_ITEM.test(line))) {
      blocks.push(text.slice(start, place));
      start = place;
      hasList = false;
    }
    const mark = FENCE.exec(line)?.[1];
    if (fence === null && mark) fence = mark;
    else if (fence !== null && mark?.startsWith(fence) && line.trim() === mark) fence = null;
    hasList ||= fence === null && LIST_ITEM.test(line);
    isAfterBlank = isBlank;
    place += line.length + 1;
  }
  blocks.push(text.slice(start));
  return blocks;
}

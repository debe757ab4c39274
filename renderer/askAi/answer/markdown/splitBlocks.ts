const FENCE = /^ {0,3}(`{3,}|~{3,})/;
const LIST_ITEM = /^\s*(?:[-+*]|\d{1,9}[.)])(?:\s|$)/;
/** Texts and addresses that any other place of the text may refer to. */
const DEFINITION = /^ {0,3}\[[^\]\n]+\]:/m;

/**
 * Cuts a markdown text into parts that can be read by themselves, at blank lines that no list, code or quote goes over. As
 * a text grows, only its last part changes.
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

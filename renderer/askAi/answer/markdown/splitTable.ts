/** Reading so much of a table takes a moment that nobody notices. */
const PORTION_CHARS = 2000;

/** Stands between the head of a table and its rows. */
const DELIMITER = /^\|?(?:[ \t]*:?-+:?[ \t]*\|)+(?:[ \t]*:?-+:?)?[ \t]*$/;
/** Lists, quotes and code: what follows on the next line may be part of them. */
const HOLDS_MORE = /^\s*(?:[<>]|`{3}|~{3}|(?:[-+*]|\d{1,9}[.)])(?:\s|$))/;
const HEADING_OR_RULE = /^\s*(?:#{1,6}\s|(?:[-*_][ \t]*){3,}$)/;

interface SplitTable {
  before: string;
  /** Tables of some rows each, all with the same head. As a table grows, only the last one changes. */
  portions: string[];
  after: string;
}

const cellCount = (row = '') =>
  row
    .trim()
    .replace(/^\||\|$/g, '')
    .split(/(?<!\\)\|/).length;

/** Takes a long table apart, which would hold up the window if it were read at once; null for any other text. */
export function splitTable(block: string): SplitTable | null {
  if (block.length <= PORTION_CHARS) return null;
  const lines = block.trimEnd().split('\n');
  const delimiter = lines.findIndex(
    (line, place) => DELIMITER.test(line) && cellCount(lines[place - 1]) === cellCount(line),
  );
  if (delimiter < 1 || lines.slice(0, delimiter).some((line) => HOLDS_MORE.test(line))) return null;
  const rowCount = lines.slice(delimiter + 1).findIndex((line) => HOLDS_MORE.test(line) || HEADING_OR_RULE.test(line));
  const end = rowCount < 0 ? lines.length : delimiter + 1 + rowCount;
  const head = lines.slice(delimiter - 1, delimiter + 1).join('\n');
  const portions = [head];
  for (const row of lines.slice(delimiter + 1, end)) {
    const isFull = (portions.at(-1)?.length ?? 0) > PORTION_CHARS;
    if (isFull) portions.push(head);
    portions.push(`${portions.pop()}\n${row}`);
  }
  return { before: lines.slice(0, delimiter - 1).join('\n'), portions, after: lines.slice(end).join('\n') };
}

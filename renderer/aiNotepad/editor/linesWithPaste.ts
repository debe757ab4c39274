import type { AttributeMap } from 'quill/core';
import { Delta } from 'quill/core';

export interface Line {
  words: Delta;
  /** Formats of the whole line, such as heading or list. In an outline, also the ID of its block. */
  attributes: AttributeMap;
}

export interface Pasted {
  lines: readonly Line[];
  /** True when the last line was copied with its line break. Text behind the paste then begins on a new line. */
  hasEnd: boolean;
}

interface Place {
  hasWordsBefore: boolean;
  hasWordsBehind: boolean;
  /** Formats of the line into which the text is pasted. */
  attributes: AttributeMap;
  /** Indentation of what follows the pasted text: the rest of the line, or the next line if there is no rest. */
  depthBelow: number;
  /**
   * True in an outline, where lines are indented by one level at most and tables aren't supported. In a note, only list
   * items can be indented.
   */
  isWriteUp: boolean;
}

const KINDS = ['list', 'header', 'blockquote', 'code-block', 'table'];

export const isPlain = (attributes: AttributeMap): boolean => !KINDS.some((kind) => attributes[kind]);

/** Returns the formats of a line without the ID of its outline block. */
export const kindOf = (attributes: AttributeMap): AttributeMap =>
  Object.fromEntries(Object.entries(attributes).filter(([name]) => name === 'indent' || KINDS.includes(name)));

export const depthOf = ({ indent }: AttributeMap): number => Number(indent ?? 0);

export const emptyLine = (attributes: AttributeMap = {}): Line => ({ words: new Delta(), attributes });

/**
 * Returns the first letters and digits of a line, without the number of a list item. The rest can differ between plain
 * text and HTML, for example behind a link.
 */
const startOf = (text: string): string =>
  text
    .replace(/^(?:\d+\.\s)+/, '')
    .replace(/[^\p{L}\p{N}]+/gu, '')
    .slice(0, 12);
const textOf = ({ words }: Line): string =>
  words.ops.map(({ insert }) => (typeof insert === 'string' ? insert : '')).join('');

/**
 * Adds the empty lines that the clipboard's plain text has between paragraphs. Its HTML has none, because web pages and
 * answers show paragraphs with a gap. In a note, they would become one block of text.
 */
export function withEmptyLines(lines: readonly Line[], text: string): Line[] {
  const starts = text.split('\n').map(startOf);
  let next = 0;
  let isBelowText = false;
  return lines.flatMap((line) => {
    // The plain text has all cells of a row on one line.
    const start = line.attributes.table ? '' : startOf(textOf(line));
    const found = start ? starts.indexOf(start, next) : -1;
    if (found >= 0) next = found + 1;
    const isText = start !== '' && isPlain(line.attributes);
    const isApart = isText && isBelowText && starts[found - 1] === '';
    isBelowText = isText;
    return isApart ? [emptyLine(), line] : [line];
  });
}

/**
 * Returns the lines that result when text is pasted into a line. If several lines are pasted, headings and list items
 * keep their format, and plain lines get the format of the old line, for example its bullet.
 */
export function linesWithPaste({ lines, hasEnd }: Pasted, place: Place): Line[] {
  const { hasWordsBefore, hasWordsBehind, attributes, depthBelow, isWriteUp } = place;
  const [first, last] = [lines[0] ?? emptyLine(), lines.at(-1) ?? emptyLine()];
  const isSingle = lines.length <= 1 && !first.attributes.table;
  if (isSingle && !(hasEnd && hasWordsBehind)) {
    const isFree = !hasWordsBefore && !hasWordsBehind && isPlain(attributes);
    return [{ words: first.words, attributes: isFree ? { ...attributes, ...first.attributes } : attributes }];
  }

  const atDepth = ({ indent, ...kind }: AttributeMap, depth: number): AttributeMap => {
    if (!isWriteUp && !kind.list) return indent ? { ...kind, indent } : kind;
    return depth > 0 ? { ...kind, indent: isWriteUp ? 1 : depth } : kind;
  };
  const { header, ...rest } = kindOf(attributes);
  if (rest.list === 'checked') rest.list = 'unchecked';
  // Pasted lines are indented at least as far as the next line, which would otherwise become a sub-item of the last
  // pasted line.
  const depth = Math.max(depthOf(attributes), depthBelow);
  // In an outline, bullets that are pasted with their heading keep their indentation, as in the other sections.
  const isSection = isWriteUp && first.attributes.header;
  const items = lines.filter((line) => line.attributes.list);
  const highest = isSection ? 0 : Math.min(...items.map((line) => depthOf(line.attributes)));
  let next = atDepth(rest, depth);

  const made: Line[] = [];
  const isJoined = isSingle || isPlain(first.attributes);
  if (isJoined) made.push({ words: first.words, attributes: hasWordsBefore || !hasWordsBehind ? attributes : next });
  else if (hasWordsBefore) made.push(emptyLine(attributes));
  for (const { words, attributes: given } of isJoined ? lines.slice(1) : lines) {
    const { table, ...kind } = given;
    if (isPlain(given)) made.push({ words, attributes: { ...given, ...next } });
    else if (given.list) made.push({ words, attributes: atDepth(given, depth + depthOf(given) - highest) });
    else made.push({ words, attributes: table && isWriteUp ? atDepth(kind, depth) : given });
    if (given.header) next = atDepth({}, depthBelow);
  }
  if (!hasWordsBehind) {
    // An empty line below a pasted table, so that the user can type there.
    return last.attributes.table && !isWriteUp ? [...made, emptyLine()] : made;
  }
  const isApart = hasEnd || !hasWordsBefore || !isPlain(last.attributes);
  const joined = isApart ? emptyLine() : (made.pop() ?? emptyLine());
  const kind = hasWordsBefore ? { ...rest, ...(header !== undefined && { header }) } : attributes;
  return [...made, { words: joined.words, attributes: kind }];
}

import type { AttributeMap } from 'quill/core';
import { Delta } from 'quill/core';

export interface Line {
  words: Delta;
  /** Of its end: what the line is, and in a written-up note which block it shows. */
  attributes: AttributeMap;
}

export interface Pasted {
  lines: readonly Line[];
  /** The end of the last line was copied too. */
  hasEnd: boolean;
}

interface Place {
  hasWordsBefore: boolean;
  hasWordsBehind: boolean;
  /** Of the line. */
  attributes: AttributeMap;
  /** Of what comes below: its words behind, or the next line. */
  depthBelow: number;
  /** There every line has a depth, of two, and a row of a table is a plain line. Elsewhere items of lists have depths. */
  isWriteUp: boolean;
}

const KINDS = ['list', 'header', 'blockquote', 'code-block', 'table'];

export const isPlain = (attributes: AttributeMap): boolean => !KINDS.some((kind) => attributes[kind]);

/** What a line is, and nothing of its block. */
export const kindOf = (attributes: AttributeMap): AttributeMap =>
  Object.fromEntries(Object.entries(attributes).filter(([name]) => name === 'indent' || KINDS.includes(name)));

export const depthOf = ({ indent }: AttributeMap): number => Number(indent ?? 0);

export const emptyLine = (attributes: AttributeMap = {}): Line => ({ words: new Delta(), attributes });

/**
 * The lines that a line becomes when something is pasted into it. Its own words stay what they are. A single line joins
 * them; of several, plain ones go on as after Enter, and the others begin below and keep their kind.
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
  // What stands below a line goes on doing so.
  const depth = Math.max(depthOf(attributes), depthBelow);
  const highest = Math.min(...lines.filter((line) => line.attributes.list).map((line) => depthOf(line.attributes)));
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
    // Whoever has pasted a table writes on below it.
    return last.attributes.table && !isWriteUp ? [...made, emptyLine()] : made;
  }
  const isApart = hasEnd || !hasWordsBefore || !isPlain(last.attributes);
  const joined = isApart ? emptyLine() : (made.pop() ?? emptyLine());
  const kind = hasWordsBefore ? { ...rest, ...(header !== undefined && { header }) } : attributes;
  return [...made, { words: joined.words, attributes: kind }];
}

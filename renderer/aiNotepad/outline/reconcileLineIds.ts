import type { OutlineBlock } from '../records/artifactRecords';
import { inOneLine, lineText, newLineId, type OutlineLine } from './outlineLines';

export type KnownBlocks = ReadonlyMap<string, Pick<OutlineBlock, 'text'>>;

/** Returns 2 if the line has the same text as the block with its ID, 1 for any other text, and 0 for an empty line. */
function likeness(line: OutlineLine, known: KnownBlocks): number {
  const text = lineText(line);
  const block = known.get(line.id);
  if (block && text === inOneLine(block.text)) return 2;
  return text.trim() ? 1 : 0;
}

/**
 * The editor copies a line together with its ID, so several lines can have the same ID. Returns the position of the
 * line that keeps it, keyed by ID.
 */
function ownersOf(lines: readonly OutlineLine[], known: KnownBlocks): Map<string, number> {
  const owners = new Map<string, { place: number; worth: number }>();
  for (const [place, line] of lines.entries()) {
    const worth = likeness(line, known);
    const owner = owners.get(line.id);
    if (line.id && (!owner || worth > owner.worth)) owners.set(line.id, { place, worth });
  }
  return new Map([...owners].map(([id, { place }]) => [id, place]));
}

/**
 * Called after each edit. Gives new IDs to lines that the editor has copied, for example when the user presses Enter,
 * and updates who wrote each line. After an undo, the lines already say who wrote them.
 */
export function reconcileLineIds(lines: readonly OutlineLine[], known: KnownBlocks, isUndo = false): OutlineLine[] {
  const owners = ownersOf(lines, known);
  return lines.map((line, place) => {
    const isOwner = owners.get(line.id) === place;
    const kind = line.kind === 'summary' && place > 0 ? 'paragraph' : line.kind;
    const block = isOwner ? known.get(line.id) : undefined;
    const isChanged = !isUndo && line.source === 'ai' && block && lineText(line) !== inOneLine(block.text);
    const source = isOwner ? (isChanged ? 'edited' : line.source) : 'user';
    if (isOwner && kind === line.kind && source === line.source) return line;
    // A copy of a read-only line can be edited.
    const { isLocked, ...free } = line;
    return isOwner ? { ...line, kind, source } : { ...free, id: newLineId(), kind, source };
  });
}

import type { OutlineBlock } from '../records/artifactRecords';
import { lineText, newLineId, type OutlineLine } from './outlineLines';

export type KnownBlocks = ReadonlyMap<string, Pick<OutlineBlock, 'text'>>;

/**
 * Returns how well a line matches the block with its ID: 2 for the same text, 1 for another text, 0 for an empty line.
 */
function likeness(line: OutlineLine, known: KnownBlocks): number {
  const text = lineText(line);
  if (text === known.get(line.id)?.text) return 2;
  return text.trim() ? 1 : 0;
}

/** When several lines have the same ID, only one of them keeps it. Returns the position of this line, keyed by ID. */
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
 * After each edit, finds out to which block each line belongs and who wrote it. This is needed because Enter copies the
 * attributes of a line to both halves. Unchanged lines remain the same objects.
 */
export function reconcileLineIds(lines: readonly OutlineLine[], known: KnownBlocks): OutlineLine[] {
  const owners = ownersOf(lines, known);
  return lines.map((line, place) => {
    const isOwner = owners.get(line.id) === place;
    const kind = line.kind === 'summary' && place > 0 ? 'paragraph' : line.kind;
    const block = isOwner ? known.get(line.id) : undefined;
    const isChanged = line.source === 'ai' && block !== undefined && lineText(line) !== block.text;
    const source = isOwner ? (isChanged ? 'edited' : line.source) : 'user';
    if (isOwner && kind === line.kind && source === line.source) return line;
    // Only the original of a read-only line is read-only. A copy of it can be edited.
    const { isLocked, ...free } = line;
    return isOwner ? { ...line, kind, source } : { ...free, id: newLineId(), kind, source };
  });
}

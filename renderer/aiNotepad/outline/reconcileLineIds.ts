import type { OutlineBlock } from '../records/artifactRecords';
import { lineText, newLineId, type OutlineLine } from './outlineLines';

export type KnownBlocks = ReadonlyMap<string, Pick<OutlineBlock, 'text'>>;

/** How much a line looks like the one that its id was given to. */
function likeness(line: OutlineLine, known: KnownBlocks): number {
  const text = lineText(line);
  if (text === known.get(line.id)?.text) return 2;
  return text.trim() ? 1 : 0;
}

/** Of several lines with one id, the place of the one that keeps it. */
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
 * Says after each edit which line is which block, and whose words it holds: Enter gives both halves the marks of the line
 * that it parts. Lines that stay as they were are the same objects.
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
    // A copy of a locked line is the person's own.
    const { isLocked, ...free } = line;
    return isOwner ? { ...line, kind, source } : { ...free, id: newLineId(), kind, source };
  });
}

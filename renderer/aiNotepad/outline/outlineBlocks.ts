import type { OutlineBlock } from '../records/artifactRecords';
import { lineText, type OutlineLine } from './outlineLines';
import { blocksById } from './outlineTools';

export const outlineLinesFromBlocks = (blocks: readonly OutlineBlock[]): OutlineLine[] =>
  blocks.flatMap(({ id, kind, text, source, children = [] }) => [
    { id, kind, depth: 0 as const, runs: [{ text }], source, ...(kind === 'heading' && { level: 2 as const }) },
    ...children.map(
      (child): OutlineLine => ({
        id: child.id,
        kind: child.kind === 'paragraph' ? 'paragraph' : 'bullet',
        depth: 1,
        runs: [{ text: child.text }],
        source: child.source,
      }),
    ),
  ]);

/** The blocks that the lines make. Each keeps the places in the transcript that it rests on. */
export function blocksFromOutlineLines(
  lines: readonly OutlineLine[],
  current: readonly OutlineBlock[],
): OutlineBlock[] {
  const known = blocksById(current);
  const blocks: OutlineBlock[] = [];
  let parent: OutlineBlock | null = null;
  for (const line of lines) {
    const text = lineText(line);
    if (!text.trim()) continue;
    const { id, source, depth } = line;
    const kind = line.kind === 'summary' && blocks.length > 0 ? 'paragraph' : line.kind;
    const block: OutlineBlock = { id, kind, text, source, anchors: known.get(id)?.anchors ?? [] };
    if (depth === 1 && parent && (kind === 'bullet' || kind === 'paragraph')) {
      parent.children = [...(parent.children ?? []), block];
    } else {
      blocks.push(block);
      parent = kind === 'heading' || kind === 'bullet' ? block : null;
    }
  }
  return blocks;
}

import { translator } from '../../foundation/text/translator';
import type { OutlineBlock } from '../records/artifactRecords';
import { lineText, type OutlineLine } from './outlineLines';
import { blocksById } from './outlineTools';

const shownText = ({ text, given }: OutlineBlock) => ({
  runs: [{ text: text || (given ? translator.__('ai_notepad_outline_locked') : '') }],
  ...(given !== undefined && { isLocked: true as const }),
});

export const outlineLinesFromBlocks = (blocks: readonly OutlineBlock[]): OutlineLine[] =>
  blocks.flatMap((block) => {
    const { id, kind, source, children = [] } = block;
    return [
      { id, kind, depth: 0 as const, ...shownText(block), source },
      ...children.map(
        (child): OutlineLine => ({
          id: child.id,
          kind: child.kind === 'paragraph' ? 'paragraph' : 'bullet',
          depth: 1,
          ...shownText(child),
          source: child.source,
        }),
      ),
    ];
  });

/** Converts the editor's lines to blocks, and copies their places in the transcript from the `current` blocks. */
export function blocksFromOutlineLines(
  lines: readonly OutlineLine[],
  current: readonly OutlineBlock[],
): OutlineBlock[] {
  const known = blocksById(current);
  const blocks: OutlineBlock[] = [];
  let parent: OutlineBlock | null = null;
  for (const line of lines) {
    const given = line.isLocked && known.get(line.id);
    const last = blocks.at(-1);
    if (given) {
      // A read-only block stays below its parent, even if a parent of that kind normally has no children.
      if (line.depth === 1 && last && !last.given) last.children = [...(last.children ?? []), given];
      else blocks.push(given);
      continue;
    }
    const text = lineText(line);
    if (!text.trim()) continue;
    const { id, source, depth } = line;
    const kind = line.kind === 'summary' && blocks.length > 0 ? 'paragraph' : line.kind;
    const block: OutlineBlock = { id, kind, text, source, anchors: known.get(id)?.anchors ?? [] };
    if (depth === 1 && parent && (kind === 'bullet' || kind === 'paragraph')) {
      parent.children = [...(parent.children ?? []), block];
    } else {
      blocks.push(block);
      // An indented bullet gets here if a paragraph separates it from its heading. The next indented bullets belong beside
      // it, and not below it.
      parent = kind === 'heading' || (kind === 'bullet' && depth === 0) ? block : null;
    }
  }
  return blocks;
}

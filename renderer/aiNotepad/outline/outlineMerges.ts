import type { OutlineBlock } from '../records/artifactRecords';
import { blocksById, outlineSections } from './outlineTools';

const withWords = (block: OutlineBlock, { text, source, anchors }: OutlineBlock): OutlineBlock => ({
  ...block,
  text,
  source,
  anchors,
});

/**
 * The server has answered a save, and the person has typed on meanwhile: what they didn't touch since takes the server's
 * words, what they did stays. A removed heading leaves its children in its place.
 */
export function rebaseOutlineBlocks(
  current: readonly OutlineBlock[],
  sent: readonly OutlineBlock[],
  saved: readonly OutlineBlock[],
): OutlineBlock[] {
  const sentById = blocksById(sent);
  const savedById = blocksById(saved);
  const rebase = (block: OutlineBlock): OutlineBlock | null => {
    if (sentById.get(block.id)?.text !== block.text) return block;
    const answered = savedById.get(block.id);
    return answered ? withWords(block, answered) : null;
  };
  return current.flatMap((block) => {
    const children = block.children?.map(rebase).filter((child) => child !== null) ?? [];
    const rebased = rebase(block);
    if (!rebased) return children;
    if (!block.children) return [rebased];
    const { children: _, ...childless } = rebased;
    return [children.length || !block.children.length ? { ...childless, children } : childless];
  });
}

/** Takes the AI's new words for one section, but not for what the person has changed in it since. */
export function mergeAdoptedSection(
  current: readonly OutlineBlock[],
  confirmed: readonly OutlineBlock[],
  revised: readonly OutlineBlock[],
  sectionId: string | null | undefined,
): OutlineBlock[] {
  const section = outlineSections(revised).find(({ id }) => id === sectionId);
  if (!section) return [...current];
  const adopted = new Set(section.blockIds);
  const revisedById = blocksById(revised);
  const confirmedById = blocksById(confirmed);
  const adopt = (block: OutlineBlock): OutlineBlock => {
    const answer = adopted.has(block.id) ? revisedById.get(block.id) : undefined;
    const isChangedHere = (confirmedById.get(block.id) ?? block).text !== block.text;
    return answer && !isChangedHere ? withWords(block, answer) : block;
  };
  return current.map((block) => ({
    ...adopt(block),
    ...(block.children && { children: block.children.map(adopt) }),
  }));
}

import type { NotepadOutline, OutlineAnchor, OutlineBlock } from '../records/artifactRecords';

/** Returns each top-level block, followed by its children. */
export const flattenOutlineBlocks = (blocks: readonly OutlineBlock[]): OutlineBlock[] =>
  blocks.flatMap((block) => [block, ...(block.children ?? [])]);

export const blocksById = (blocks: readonly OutlineBlock[]): Map<string, OutlineBlock> =>
  new Map(flattenOutlineBlocks(blocks).map((block) => [block.id, block]));

export function outlineHeadings(outline: NotepadOutline | null | undefined): Array<{ id: string; text: string }> {
  return (outline?.blocks ?? [])
    .filter(({ kind, text }) => kind === 'heading' && text.trim() !== '')
    .map(({ id, text }) => ({ id, text: text.trim() }));
}

export const firstBlockAnchor = (block: OutlineBlock): OutlineAnchor | null => block.anchors[0] ?? null;

export interface OutlineSection {
  id: string;
  kind: 'summary' | 'heading';
  text: string;
  blockIds: string[];
  /** True when at least one block of the section still has the AI's unchanged text. */
  hasAi: boolean;
}

/**
 * Returns the summary, and each heading with the blocks below it. Blocks before the first heading belong to no section.
 */
export function outlineSections(blocks: readonly OutlineBlock[]): OutlineSection[] {
  const sections: OutlineSection[] = [];
  let open: OutlineSection | null = null;
  for (const block of blocks) {
    const { id, kind, text } = block;
    if (kind === 'summary' || kind === 'heading') {
      const section: OutlineSection = { id, kind, text: text.trim(), blockIds: [], hasAi: false };
      sections.push(section);
      addTo(section, block);
      open = kind === 'heading' ? section : null;
    } else if (open) addTo(open, block);
  }
  return sections;
}

function addTo(section: OutlineSection, block: OutlineBlock): void {
  for (const { id, source } of flattenOutlineBlocks([block])) {
    section.blockIds.push(id);
    section.hasAi ||= source === 'ai';
  }
}

/** A block in the form that is sent to the server. `base_text` is the text that the server last confirmed. */
export interface SentOutlineBlock extends Omit<OutlineBlock, 'anchors' | 'children' | 'given' | 'more'> {
  base_text?: string;
  children?: SentOutlineBlock[];
}

/**
 * Adds to each block the text that the server last confirmed, so that the server can find out what the user has
 * changed.
 */
export function withBaseTexts(
  blocks: readonly OutlineBlock[],
  confirmed: readonly OutlineBlock[] | null | undefined,
): SentOutlineBlock[] {
  const known = blocksById(confirmed ?? []);
  const toSent = ({ anchors, children, given, more, ...block }: OutlineBlock): SentOutlineBlock => {
    if (given) return given as SentOutlineBlock;
    const base = known.get(block.id);
    return { ...(base?.text === block.text && base.more), ...block, ...(base && { base_text: base.text }) };
  };
  return blocks.map((block) => ({
    ...toSent(block),
    ...(block.children?.length && { children: block.children.map(toSent) }),
  }));
}

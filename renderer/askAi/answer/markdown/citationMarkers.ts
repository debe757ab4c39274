import type { AskAiSource } from '../../records/askAiRecords';
import { elementNode, type TreeNode, textNode } from './tree';

const MARKER = /(\[\d+\])/;
const SKIPPED = new Set(['a', 'button', 'code', 'pre', 'script', 'style']);

/**
 * Returns the index of the source for each marker such as [1]. If two sources have the same marker, the first one
 * counts.
 */
function placesByMarker(sources: readonly AskAiSource[]): Map<string, number> {
  const places = new Map<string, number>();
  sources.forEach(({ marker }, index) => {
    const written = marker?.trim() ?? '';
    if (/^\[\d+\]$/.test(written) && !places.has(written)) places.set(written, index);
  });
  return places;
}

/** Turns the markers of known sources, such as [1], into buttons with the index of the source. */
export const citationMarkers = (sources: readonly AskAiSource[] = []) => {
  const places = placesByMarker(sources);
  const cut = (text: string): TreeNode[] =>
    text
      .split(MARKER)
      .filter(Boolean)
      .map((part) => {
        const index = places.get(part);
        return index === undefined ? textNode(part) : elementNode('button', { dataSource: String(index) }, part);
      });
  const transform = (node: TreeNode): void => {
    if (places.size === 0 || SKIPPED.has(node.tagName ?? '')) return;
    for (const child of node.children ?? []) transform(child);
    node.children &&= node.children.flatMap((child) => (child.type === 'text' ? cut(child.value ?? '') : [child]));
  };
  return transform;
};

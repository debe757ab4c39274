/*
 * Splits the text nodes of a Markdown tree around detected items and puts links in their place.
 * The address of such a link carries the kind and the encoded text, so `parseDetectedLink` can
 * restore both from the address alone.
 */
import { type ActiveKind, detectedSpans } from './detectItems';

interface MarkdownNode {
  type: string;
  value?: string;
  url?: string;
  children?: MarkdownNode[];
}

/** The types of Markdown nodes whose text is already a link. */
const LINKS = ['link', 'linkReference', 'definition'];

const textNode = (value: string): MarkdownNode => ({ type: 'text', value });

function withLinks(node: MarkdownNode): MarkdownNode[] {
  const { value = '' } = node;
  const spans = detectedSpans(value);
  if (spans.length === 0) return [node];
  const nodes: MarkdownNode[] = [];
  // The index after the last item. One pass is enough, because the spans are sorted and don't
  // overlap.
  let end = 0;
  for (const { kind, text, start, end: next } of spans) {
    if (start > end) nodes.push(textNode(value.slice(end, start)));
    nodes.push({ type: 'link', url: `detected:${kind}:${encodeURIComponent(text)}`, children: [textNode(text)] });
    end = next;
  }
  // Also keeps items beyond the limit of `detectedSpans`, as plain text.
  if (end < value.length) nodes.push(textNode(value.slice(end)));
  return nodes;
}

function linkItems(node: MarkdownNode): void {
  // Skips the whole subtree of a link, since links can't be nested.
  if (!node.children || LINKS.includes(node.type)) return;
  for (const child of node.children) linkItems(child);
  node.children = node.children.flatMap((child) => (child.type === 'text' ? withLinks(child) : [child]));
}

/**
 * Turns references, times and phone numbers in Markdown into links with `detected:` addresses, which are rendered as
 * buttons.
 */
export const detectedItemsPlugin = () => linkItems;

export function parseDetectedLink(address: string | null | undefined): { kind: ActiveKind; text: string } | null {
  const link = address?.match(/^detected:(reference|datetime|phone):([\s\S]*)$/);
  if (!link) return null;
  // `decodeURIComponent` throws on malformed escapes, such as a lone "%".
  try {
    return { kind: link[1] as ActiveKind, text: decodeURIComponent(link[2] ?? '') };
  } catch {
    return null;
  }
}

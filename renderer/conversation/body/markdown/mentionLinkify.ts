/*
 * Changes the HTML tree of a rendered text so that mentions become labels and, for a preview,
 * everything fits on one line. walk replaces the children of a node with what drawNode returns for
 * each of them, and drawNode calls walk again for deeper levels. Each step returns a list, because
 * one node can become several or none. The tree is changed in place.
 */
import { type Label, labelOfId, labelOfToken, type MentionOptions, mentionPattern } from '../../text/mentionPattern';

/** A node of the HTML syntax tree, with only the fields that are used here. */
interface Node {
  type: string;
  tagName?: string;
  value?: string;
  properties?: Record<string, unknown>;
  children?: Node[];
}

interface MentionLinkifyOptions extends MentionOptions {
  /** True for a preview, which has only one line. */
  inline?: boolean;
}

const BLOCK_TAGS: readonly string[] =
  'p div h1 h2 h3 h4 h5 h6 blockquote pre ul ol li table thead tbody tr th td hr br'.split(' ');
/** Mentions inside these elements stay plain text. */
const KEPT_TEXTS = ['code', 'pre', 'a'];

const textNode = (value: string): Node => ({ type: 'text', value });
const element = (tagName: string, properties: Node['properties'], children: Node[]): Node => ({
  type: 'element',
  tagName,
  properties,
  children,
});

const labelProperties = ({ title, isSelf }: Partial<Label>): Node['properties'] => ({
  className: isSelf ? ['mention-label', 'self-label'] : ['mention-label'],
  ...(title ? { title } : {}),
});
const labelNode = (label: Label): Node => element('span', labelProperties(label), [textNode(`@${label.name}`)]);
const isLabel = ({ properties }: Node) =>
  Array.isArray(properties?.className) && properties.className.includes('mention-label');

/** Rehype plugin that marks mentions. With `inline`, it also puts the whole text on one line. */
export function mentionLinkify(options: MentionLinkifyOptions = {}) {
  const { inline = false, currentUserId } = options;
  const pattern = mentionPattern(options);

  function drawText(text: string, isKept: boolean): Node[] {
    if (isKept) return [textNode(text)];
    return (pattern ? text.split(pattern) : [text]).flatMap((piece, place) => {
      const label = place % 2 === 1 ? labelOfToken(piece, options) : null;
      if (label) return [labelNode(label)];
      // The lookbehind lets a match start only at the beginning of a run of white space, so "a \n
      // b" becomes "a b" with a single space.
      return [textNode(inline ? piece.replace(/(?<!\s)\s*\n\s*/g, ' ') : piece)];
    });
  }

  function drawMention(link: Node, id: string): Node {
    const label = labelOfId(id, options);
    // The ID from the link is a string, but currentUserId can be a number such as 5.
    const isSelf = currentUserId != null && String(currentUserId) === id;
    // For an unknown person, the label keeps the link's own text, so "[Boss](mention:9)" still
    // shows "Boss".
    return label ? labelNode(label) : element('span', labelProperties({ isSelf }), link.children ?? []);
  }

  /** Returns an element in a form that fits on one line, for example a list item without its bullet. */
  function flatten(node: Node): Node[] {
    const { tagName = '', properties, children = [] } = node;
    if (tagName === 'a') return [element('span', {}, children)];
    if (tagName === 'input') return [textNode(properties?.checked ? '☑ ' : '☐ ')];
    if (tagName === 'code') return [element('code', { className: ['font-monospace', 'text-reset', 'p-0'] }, children)];
    if (!BLOCK_TAGS.includes(tagName)) return [node];
    // The space separates neighbours that were on lines of their own. Without it, the items "a"
    // and "b" would read "ab".
    return [element(/^h\d$/.test(tagName) ? 'strong' : 'span', {}, children), textNode(' ')];
  }

  function drawNode(node: Node, isKept: boolean): Node[] {
    if (node.type === 'text') return drawText(node.value ?? '', isKept);
    if (node.type === 'doctype') return [];
    if (node.type !== 'element') return [node];
    const { tagName = '', properties } = node;
    if (tagName === 'img') return [textNode(String(properties?.alt ?? ''))];
    const address = tagName === 'a' ? String(properties?.href ?? '') : '';
    if (address.startsWith('mention:')) return [drawMention(node, address.slice('mention:'.length))];
    // Must run before flatten, which puts the current children into a new element. The flag is
    // passed down, so bold text inside a link is kept as well.
    walk(node, isKept || KEPT_TEXTS.includes(tagName));
    return inline && !isLabel(node) ? flatten(node) : [node];
  }

  function walk(node: Node, isKept: boolean): void {
    // New nodes are not visited again, so the name in a fresh label is not searched for mentions.
    node.children = node.children?.flatMap((child) => drawNode(child, isKept));
  }

  return (tree: Node): void => walk(tree, false);
}

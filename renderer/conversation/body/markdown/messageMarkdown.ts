import { createElement } from 'react';
import { type Components, defaultUrlTransform, type Options } from 'react-markdown';
import { detectedItemsPlugin, parseDetectedLink } from '../../../foundation/messageText/detectedItemsPlugin';
import { gfm } from '../../../foundation/messageText/gfm';
import { RemoteImage } from '../RemoteImage';
import { literalTextPlugin } from './literalTextPlugin';
import { ExcerptLink, MarkdownLink } from './MarkdownLink';
import { mentionLinkify } from './mentionLinkify';

/** A node of the markdown syntax tree, with only the fields that are used here. */
interface MarkdownNode {
  type: string;
  value?: string;
  lang?: string | null;
  meta?: string | null;
  data?: object;
  children?: MarkdownNode[];
}

/**
 * Shows the first line of code that begins right after the three backticks. Markdown would hide it, because only the
 * name of a language belongs there.
 */
function showFirstLine(node: MarkdownNode): void {
  for (const child of node.children ?? []) showFirstLine(child);
  const { lang, meta, value } = node;
  if (!lang || (value && !meta && /^[a-z][\w+#.-]*$/i.test(lang))) return;
  node.value = [meta ? `${lang} ${meta}` : lang, value].filter(Boolean).join('\n');
  node.lang = null;
}

const firstLinePlugin = () => showFirstLine;

/** Breaks lines at "<br>" in table cells, where assistants write it because Markdown allows no line breaks there. */
function breakCellLines(node: MarkdownNode, isInCell = false): void {
  node.children = node.children?.flatMap((child) => {
    breakCellLines(child, isInCell || child.type === 'tableCell');
    if (!isInCell || child.type !== 'text') return child;
    const lines = (child.value ?? '').split(/<br ?\/?>/i);
    return lines.flatMap((value, line) => [...(line > 0 ? [{ type: 'break' }] : []), { type: 'text', value }]);
  });
}

const cellLinesPlugin = () => (tree: MarkdownNode) => breakCellLines(tree);

/** Matches the links that `mentionTokensToLinks` creates. */
const MENTION_LINK = /\[((?:\\.|[^[\]\\])+)\]\(mention:[^\s()]+\)/g;

function restoreMentions(node: MarkdownNode): void {
  for (const child of node.children ?? []) restoreMentions(child);
  node.value &&= node.value.replace(MENTION_LINK, (_link, name: string) => `@${name.replace(/\\(.)/g, '$1')}`);
}

/**
 * Shows a mention as plain text where Markdown allows no links. For example, a line that begins with four spaces is
 * code.
 */
const plainMentionsPlugin = () => restoreMentions;

/** Keeps the columns of a pasted table apart. The browser would show the tabs between them as single spaces. */
function keepTabs(node: MarkdownNode): void {
  for (const child of node.children ?? []) keepTabs(child);
  const hasTab = node.type === 'text' && node.value?.includes('\t');
  if (hasTab) node.data = { hName: 'span', hProperties: { style: 'white-space: pre-wrap' } };
}

const tabsPlugin = () => keepTabs;

const messageMarkdownComponents: Components = {
  a: MarkdownLink,
  img: ({ src, alt }) => createElement(RemoteImage, { url: src, alt }, alt),
};

export const messageMarkdownPlugins: Options['remarkPlugins'] = [
  gfm,
  literalTextPlugin,
  firstLinePlugin,
  cellLinesPlugin,
  plainMentionsPlugin,
  tabsPlugin,
];
const pluginsWithDetection: Options['remarkPlugins'] = [
  gfm,
  literalTextPlugin,
  firstLinePlugin,
  cellLinesPlugin,
  plainMentionsPlugin,
  detectedItemsPlugin,
  tabsPlugin,
];

/**
 * Returns the URL if it is safe or one of the app's own links, such as a mention. Otherwise returns an empty string.
 */
export function messageUrlTransform(address: string): string {
  const isOwn = address.startsWith('mention:') || /^channel:\d+$/.test(address) || parseDetectedLink(address) !== null;
  return isOwn ? address : defaultUrlTransform(address);
}

/** Markdown options for a message in its conversation, where the user can click channels, times and phone numbers. */
export const messageMarkdownOptions = (withDetection: boolean): Options => ({
  remarkPlugins: withDetection ? pluginsWithDetection : messageMarkdownPlugins,
  components: messageMarkdownComponents,
  urlTransform: messageUrlTransform,
});

/** Markdown options for a message that is shown outside its conversation. */
export const excerptMarkdownOptions = (options: Parameters<typeof mentionLinkify>[0]): Options => ({
  remarkPlugins: [gfm, literalTextPlugin, firstLinePlugin, cellLinesPlugin, tabsPlugin],
  rehypePlugins: [[mentionLinkify, options]],
  components: { a: ExcerptLink },
});

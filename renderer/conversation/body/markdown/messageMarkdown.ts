import { createElement } from 'react';
import { type Components, defaultUrlTransform, type Options } from 'react-markdown';
import remarkGfm from 'remark-gfm';
import { detectedItemsPlugin, parseDetectedLink } from '../../../foundation/messageText/detectedItemsPlugin';
import { RemoteImage } from '../RemoteImage';
import { MarkdownLink } from './MarkdownLink';

/** As much of a markdown tree's node as is needed here. */
interface MarkdownNode {
  type: string;
  value?: string;
  children?: MarkdownNode[];
}

function withBreaks({ value = '' }: MarkdownNode): MarkdownNode[] {
  return value
    .split(/(\n)/)
    .filter(Boolean)
    .map((part) => (part === '\n' ? { type: 'break' } : { type: 'text', value: part }));
}

function breakLines(node: MarkdownNode): void {
  for (const child of node.children ?? []) breakLines(child);
  node.children &&= node.children.flatMap((child) => (child.type === 'text' ? withBreaks(child) : [child]));
}

/** In a message a line ends where its writer ended it. */
export const lineBreakPlugin = () => breakLines;

export const messageMarkdownComponents: Components = {
  a: MarkdownLink,
  img: ({ src, alt }) => createElement(RemoteImage, { url: src, alt }, alt),
};

const plugins: Options['remarkPlugins'] = [remarkGfm, lineBreakPlugin];
const pluginsWithDetection: Options['remarkPlugins'] = [remarkGfm, detectedItemsPlugin, lineBreakPlugin];

export const messageMarkdownPlugins = (detected?: unknown): Options['remarkPlugins'] =>
  detected ? pluginsWithDetection : plugins;

/** Lets the links through that only this client knows; any other must be safe. */
export function messageUrlTransform(address: string): string {
  const isOwn = address.startsWith('mention:') || /^channel:\d+$/.test(address) || parseDetectedLink(address) !== null;
  return isOwn ? address : defaultUrlTransform(address);
}

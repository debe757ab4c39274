import Markdown from 'react-markdown';
import { gfm } from '../../../foundation/messageText/gfm';
import type { TreeNode } from './tree';

/** The library and the page go down as deep as a tree does. */
const MOST_DEPTH = 60;

/** Whether the tree can be drawn. Takes away where in the text each node stood, which is most of its weight. */
function prepare(node: TreeNode, depth = 0): boolean {
  delete node.position;
  return depth < MOST_DEPTH && (node.children ?? []).every((child) => prepare(child, depth + 1));
}

/** What a text says, as the tree that the library draws from; null for one that can't be drawn. */
export function readMarkdown(text: string): TreeNode | null {
  let read: TreeNode = { type: 'root', children: [] };
  const take = () => (tree: TreeNode) => {
    read = tree;
    return { type: 'root', children: [] };
  };
  Markdown({ children: text, remarkPlugins: [gfm, take] });
  return prepare(read) ? read : null;
}

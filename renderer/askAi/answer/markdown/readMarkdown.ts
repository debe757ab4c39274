import Markdown from 'react-markdown';
import { gfm } from '../../../foundation/messageText/gfm';
import type { TreeNode } from './tree';

/**
 * Maximum nesting of a parsed Markdown text. React and the Markdown library process the text recursively, so deeper
 * nesting could overflow the stack.
 */
const MOST_DEPTH = 60;

/**
 * Returns true when the text is not nested too deeply. Also deletes the position of each node, which would take up most
 * of the memory.
 */
function prepare(node: TreeNode, depth = 0): boolean {
  delete node.position;
  return depth < MOST_DEPTH && (node.children ?? []).every((child) => prepare(child, depth + 1));
}

/** Parses a text into the tree that the Markdown library displays. Null when it is nested too deeply. */
export function readMarkdown(text: string): TreeNode | null {
  let read: TreeNode = { type: 'root', children: [] };
  const take = () => (tree: TreeNode) => {
    read = tree;
    return { type: 'root', children: [] };
  };
  Markdown({ children: text, remarkPlugins: [gfm, take] });
  return prepare(read) ? read : null;
}

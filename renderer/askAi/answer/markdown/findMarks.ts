/*
 * Wraps search matches in mark elements inside a parsed Markdown tree. The first pass joins
 * neighbouring text nodes into runs, searches each run and notes the replacements for each node.
 * The second pass puts them into the tree, which therefore stays unchanged while it is being
 * walked.
 */
import { findMatches } from './findMatches';
import { elementNode, type TreeNode, textNode } from './tree';

const BLOCKS = new Set('p div h1 h2 h3 h4 h5 h6 li td th pre blockquote ul ol table tr'.split(' '));
const CLOSED = new Set(['button', 'script', 'style', 'br', 'hr']);

interface Piece {
  node: TreeNode;
  /** Position of this node's text within the text of the whole paragraph. */
  start: number;
}

/**
 * Highlights matches of the search. A match can continue from normal into bold text or a link, but not into the next
 * paragraph.
 */
export const findMarks = (query: string, scope: string) => (root: TreeNode) => {
  if (!query.trim()) return;
  let run: Piece[] = [];
  let runText = '';
  let runNumber = 0;
  const marked = new Map<TreeNode, TreeNode[]>();

  function closeRun(): void {
    const matches = findMatches(runText, query);
    for (const { node, start: nodeStart } of matches.length > 0 ? run : []) {
      const text = node.value ?? '';
      const parts: TreeNode[] = [];
      let done = 0;
      for (const { start, end } of matches) {
        // Turns positions in the run into positions in this node. For the nodes "foo " and "bar"
        // and a match from 2 to 5, the first node is marked from 2 to 4 and the second from 0 to
        // 1.
        const from = Math.max(start - nodeStart, 0);
        const to = Math.min(end - nodeStart, text.length);
        if (from >= to) continue;
        if (from > done) parts.push(textNode(text.slice(done, from)));
        const id = `${scope}:${runNumber}:${start}`;
        parts.push(elementNode('mark', { dataAskaiFindId: id }, text.slice(from, to)));
        done = to;
      }
      if (done > 0) marked.set(node, done < text.length ? [...parts, textNode(text.slice(done))] : parts);
    }
    run = [];
    runText = '';
    // Positions start at 0 again in the next run, so this number keeps the match IDs apart.
    runNumber += 1;
  }

  function walk({ children = [] }: TreeNode): void {
    for (const node of children) {
      if (node.type === 'text') {
        run.push({ node, start: runText.length });
        runText += node.value ?? '';
        continue;
      }
      const tag = node.tagName ?? '';
      const isApart = BLOCKS.has(tag) || CLOSED.has(tag);
      // Closed elements end the run too, so no match reaches across a button or a line break.
      if (isApart) closeRun();
      if (!CLOSED.has(tag)) walk(node);
      if (isApart && !CLOSED.has(tag)) closeRun();
    }
  }

  function replaceMarked(node: TreeNode): void {
    node.children &&= node.children.flatMap((child) => marked.get(child) ?? [child]);
    for (const child of node.children ?? []) if (child.tagName !== 'mark') replaceMarked(child);
  }

  walk(root);
  closeRun();
  if (marked.size > 0) replaceMarked(root);
};

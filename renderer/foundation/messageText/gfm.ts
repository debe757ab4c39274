import type { Options } from 'react-markdown';
import remarkGfm from 'remark-gfm';

interface TreeNode {
  type: string;
  align?: unknown[];
  children?: TreeNode[];
}

/**
 * If the tables of a text would have more cells than this, short rows aren't filled with empty cells up to the width of
 * the header. Otherwise, even a short text could create enough cells to freeze the window.
 */
const MOST_CELLS = 10_000;

/**
 * Prevents short table rows from being filled up with empty cells, once the tables of the text would have more than
 * `MOST_CELLS` cells.
 */
function endRows(text: TreeNode): void {
  let cells = 0;
  const visit = (node: TreeNode): void => {
    const { align, children = [] } = node;
    const more = (align?.length ?? 0) * children.length;
    if (!align) children.forEach(visit);
    else if (cells + more > MOST_CELLS) delete node.align;
    else cells += more;
  };
  visit(text);
}

/**
 * Adds tables, task lists, strikethrough and plain web addresses to Markdown. Used for all texts that are rendered from
 * Markdown.
 */
export const gfm: NonNullable<Options['remarkPlugins']>[number] = { plugins: [remarkGfm, () => endRows] };

import type { Options } from 'react-markdown';
import remarkGfm from 'remark-gfm';

interface TreeNode {
  type: string;
  align?: unknown[];
  children?: TreeNode[];
}

/**
 * The limit for the cells of all tables in a text. Short rows are filled up to the width of the header, and hundreds of
 * wide rows would freeze the window for seconds.
 */
const MOST_CELLS = 10_000;

/** Prevents short rows from being filled up if the tables of the text would then have more than `MOST_CELLS` cells. */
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
 * Adds tables, task lists, struck text and bare addresses to Markdown. Used for all texts that are rendered from
 * Markdown.
 */
export const gfm: NonNullable<Options['remarkPlugins']>[number] = { plugins: [remarkGfm, () => endRows] };

import type { Options } from 'react-markdown';
import remarkGfm from 'remark-gfm';

interface TreeNode {
  type: string;
  align?: unknown[];
  children?: TreeNode[];
}

/** Each row is drawn with as many cells as the head has: a few hundred wide ones would hold up the window for seconds. */
const MOST_CELLS = 10_000;

/** The rows of a table that is too large, or one too many, end where they were typed. */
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

/** Tables, lists of tasks, struck text and bare addresses, for every text that is drawn from markdown. */
export const gfm: NonNullable<Options['remarkPlugins']>[number] = { plugins: [remarkGfm, () => endRows] };

import type { TreeNode } from './tree';

function replace(node: TreeNode): void {
  for (const child of node.children ?? []) {
    if (child.type === 'raw' && /^<br ?\/?>$/i.test(child.value ?? '')) {
      Object.assign(child, { type: 'element', tagName: 'br', properties: {}, children: [] });
    }
    replace(child);
  }
}

/** Turns "<br>" into a line break, because assistants write it in table cells. Other HTML is still shown as text. */
export const lineBreaks = () => replace;

import { elementNode, type TreeNode } from './tree';

function replace(node: TreeNode, isInLink: boolean): void {
  node.children = node.children?.map((child) => {
    if (child.tagName !== 'img') {
      replace(child, isInLink || child.tagName === 'a');
      return child;
    }
    const { src, alt } = child.properties ?? {};
    return elementNode(isInLink ? 'span' : 'a', isInLink ? {} : { href: src }, String(alt || src || ''));
  });
}

/** The address of a picture can carry away what the answer knows: only whoever opens it fetches it. */
export const picturesToLinks = () => (root: TreeNode) => {
  replace(root, false);
};

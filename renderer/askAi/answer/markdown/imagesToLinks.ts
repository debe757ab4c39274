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

/**
 * Replaces images with links. Loading an image automatically could send private data from the answer to a foreign
 * server as part of the address.
 */
export const imagesToLinks = () => (root: TreeNode) => {
  replace(root, false);
};

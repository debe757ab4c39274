/** A node of the tree that the Markdown library creates, with the properties that are used here. */
export interface TreeNode {
  type: string;
  tagName?: string;
  value?: string;
  properties?: Record<string, unknown>;
  children?: TreeNode[];
  position?: unknown;
}

export const textNode = (value: string): TreeNode => ({ type: 'text', value });

export const elementNode = (tagName: string, properties: Record<string, unknown>, text: string): TreeNode => ({
  type: 'element',
  tagName,
  properties,
  children: [textNode(text)],
});

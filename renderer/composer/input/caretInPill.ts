export const PILL = 'kv-mention';

/** Returns the mention that contains a node. */
export const pillAround = (node: Node): Element | null =>
  (node instanceof Element ? node : node.parentElement)?.closest(PILL) ?? null;

/** True when the caret is inside the name of a mention, and not at its start or end. */
export function isCaretInPill(): boolean {
  const selection = getSelection();
  const node = selection?.isCollapsed ? selection.focusNode : null;
  const pill = node && pillAround(node);
  if (!pill) return false;
  const before = document.createRange();
  before.selectNodeContents(pill);
  before.setEnd(node, selection?.focusOffset ?? 0);
  const { length } = before.toString();
  return length > 0 && length < (pill.textContent?.length ?? 0);
}

export function selectNode(node: Node): void {
  const range = document.createRange();
  range.selectNode(node);
  const selection = getSelection();
  selection?.removeAllRanges();
  selection?.addRange(range);
}

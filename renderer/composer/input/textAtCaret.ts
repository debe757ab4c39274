/**
 * Returns the text between the start of the caret's text node and the caret. Null when text is selected or the caret is
 * not in a text node.
 */
export function textBeforeCaret(input: HTMLElement): string | null {
  const selection = getSelection();
  const node = selection?.isCollapsed ? selection.focusNode : null;
  if (!node || node.nodeType !== Node.TEXT_NODE || !input.contains(node)) return null;
  return (node.nodeValue ?? '').slice(0, selection?.focusOffset);
}

/** Selects the given number of characters before the caret, so that the next insertion replaces them. */
export function selectBeforeCaret(length: number): void {
  const selection = getSelection();
  const { focusNode, focusOffset = 0 } = selection ?? {};
  if (focusNode) selection?.setBaseAndExtent(focusNode, focusOffset - length, focusNode, focusOffset);
}

/** The text of the caret's own node up to the caret; nothing when text is selected, or the caret stands in none. */
export function textBeforeCaret(input: HTMLElement): string | null {
  const selection = getSelection();
  const node = selection?.isCollapsed ? selection.focusNode : null;
  if (!node || node.nodeType !== Node.TEXT_NODE || !input.contains(node)) return null;
  return (node.nodeValue ?? '').slice(0, selection?.focusOffset);
}

/** Selects that many characters before the caret, so that what is written next takes their place. */
export function selectBeforeCaret(length: number): void {
  const selection = getSelection();
  const { focusNode, focusOffset = 0 } = selection ?? {};
  if (focusNode) selection?.setBaseAndExtent(focusNode, focusOffset - length, focusNode, focusOffset);
}

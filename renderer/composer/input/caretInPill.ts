export const PILL = 'kv-mention';

interface CaretInPill {
  pill: Element;
  /**
   * At the start or end of a mention, the caret looks as if it were outside. But text typed there would become part of
   * the mention.
   */
  at: 'start' | 'inside' | 'end';
}

const asPill = (node: Node | null | undefined) => (node instanceof Element && node.matches(PILL) ? node : null);

/** Returns the mention to which text typed at the caret would be added. Null when there is none. */
export function caretInPill(): CaretInPill | null {
  const selection = getSelection();
  const node = selection?.isCollapsed ? selection.focusNode : null;
  if (!selection || !node) return null;
  const { focusOffset } = selection;
  const pill = (node instanceof Element ? node : node.parentElement)?.closest(PILL);
  if (!pill) {
    const before =
      node instanceof Element ? node.childNodes[focusOffset - 1] : focusOffset === 0 && node.previousSibling;
    const last = asPill(before || null);
    return last && { pill: last, at: 'end' };
  }
  const text = document.createRange();
  text.selectNodeContents(pill);
  text.setEnd(node, focusOffset);
  const { length } = text.toString();
  if (length === pill.textContent?.length) return { pill, at: 'end' };
  return { pill, at: length === 0 ? 'start' : 'inside' };
}

export function selectNode(node: Node): void {
  const range = document.createRange();
  range.selectNode(node);
  const selection = getSelection();
  selection?.removeAllRanges();
  selection?.addRange(range);
}

/** Where the caret stood in each text that was left. Plain fields keep it by themselves. */
const carets = new WeakMap<Element, Range | null>();

export function keepCaret(target: EventTarget | null): void {
  if (target instanceof HTMLTextAreaElement) carets.set(target, null);
  const selection = getSelection();
  if (!(target instanceof Element) || !target.matches('[contenteditable="true"]') || !selection?.rangeCount) return;
  const caret = selection.getRangeAt(0).cloneRange();
  caret.collapse();
  if (target.contains(caret.startContainer)) carets.set(target, caret);
}

/** The browser would begin at the start of the text, once the caret has been in another field. */
export function focusAtCaret(element: HTMLElement, focus: () => void): void {
  const selection = getSelection();
  const caret = element.contains(selection?.focusNode ?? null) ? null : carets.get(element);
  const isNew = element instanceof HTMLTextAreaElement && element !== document.activeElement && !carets.has(element);
  focus();
  // One that was drawn anew goes on at its end.
  if (isNew) element.selectionStart = element.value.length;
  if (!caret || document.activeElement !== element) return;
  const { startContainer: node, startOffset: offset } = caret;
  // Another text has taken the place of the one in which it stood.
  if (node === element && offset === 0) selection?.collapse(element, element.childNodes.length);
  else selection?.collapse(node, offset);
}

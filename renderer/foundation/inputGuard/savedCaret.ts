/**
 * The last position of the caret in each rich text field that has lost the focus. Null for a textarea, because the
 * browser remembers the position there.
 */
const carets = new WeakMap<Element, Range | null>();

export function saveCaret(target: EventTarget | null): void {
  if (target instanceof HTMLTextAreaElement) carets.set(target, null);
  const selection = getSelection();
  if (!(target instanceof Element) || !target.matches('[contenteditable="true"]') || !selection?.rangeCount) return;
  const caret = selection.getRangeAt(0).cloneRange();
  caret.collapse();
  if (target.contains(caret.startContainer)) carets.set(target, caret);
}

/**
 * Calls `focus`, which focuses the element, and then puts the caret back to its last position. In rich text, the
 * browser would put the caret at the start of the text.
 */
export function focusAtCaret(element: HTMLElement, focus: () => void): void {
  const selection = getSelection();
  const caret = element.contains(selection?.focusNode ?? null) ? null : carets.get(element);
  const isNew = element instanceof HTMLTextAreaElement && element !== document.activeElement && !carets.has(element);
  focus();
  // A textarea that gets the focus for the first time may already contain text, for example when it was recreated. The
  // caret belongs at its end.
  if (isNew) element.selectionStart = element.value.length;
  if (!caret || document.activeElement !== element) return;
  const { startContainer: node, startOffset: offset } = caret;
  // If the whole text was replaced meanwhile, the browser has moved the stored position to the start of the field, or out
  // of it. The caret is put at the end instead, but before a last <br>. Behind it, an input method would leave the first
  // letter of a Japanese word in the text.
  const end = element.childNodes.length - (element.lastChild?.nodeName === 'BR' ? 1 : 0);
  if (!element.contains(node) || (node === element && offset === 0)) selection?.collapse(element, end);
  else selection?.collapse(node, offset);
}

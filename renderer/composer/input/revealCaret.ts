/** Scrolls the input to its caret. Chromium does this only when the user types. */
export function revealCaret(input: HTMLElement): void {
  const { focusNode, focusOffset = 0 } = getSelection() ?? {};
  if (!focusNode || !input.contains(focusNode) || input.scrollHeight <= input.clientHeight) return;
  const range = document.createRange();
  range.setStart(focusNode, focusOffset);
  // At a position between two elements, a range has no rectangle. The element beside the caret is used instead.
  const beside = focusNode.childNodes[focusOffset] ?? focusNode.childNodes[focusOffset - 1];
  const place = range.getClientRects()[0] ?? (beside instanceof Element ? beside.getBoundingClientRect() : null);
  if (!place) return;
  const { top, bottom } = input.getBoundingClientRect();
  if (place.bottom > bottom) input.scrollTop += place.bottom - bottom;
  else if (place.top < top) input.scrollTop -= top - place.top;
}

/** The nodes that were removed from each empty input. */
const removed = new WeakMap<HTMLElement, Node[]>();

/** Removes the <br> that Chromium leaves behind when everything is deleted. It would hide the placeholder. */
export function removeEmptyLine(input: HTMLElement): void {
  if (!input.hasChildNodes() || input.textContent || input.querySelectorAll('br').length > 1) return;
  removed.set(input, [...input.childNodes]);
  input.replaceChildren();
}

/** Call this before each change of the text. Without its <br>, Chromium couldn't undo the deletion of everything. */
export function restoreEmptyLine(input: HTMLElement): void {
  const nodes = removed.get(input);
  if (!nodes || input.hasChildNodes()) return;
  input.append(...nodes);
  removed.delete(input);
  // The input stays empty if there is nothing to undo.
  setTimeout(removeEmptyLine, 0, input);
}

interface SelectedPassage {
  text: string;
  answer: HTMLElement;
  range: Range;
}

const CONTROLS = 'button, input, textarea, select, [contenteditable]:not([contenteditable="false"])';

const elementAt = (node: Node) => (node instanceof Element ? node : node.parentElement);

/**
 * Returns the text that the user has selected within a single finished answer. Null otherwise, or when the selection
 * contains buttons or fields.
 */
export function askAboutSelectionRange(
  container: HTMLElement | null,
  selection: Selection | null,
): SelectedPassage | null {
  if (!selection || selection.isCollapsed || selection.rangeCount !== 1) return null;
  const range = selection.getRangeAt(0).cloneRange();
  const start = elementAt(range.startContainer);
  const answer = start?.closest<HTMLElement>('[data-askai-answer]');
  if (!answer || !container?.contains(answer)) return null;
  const text = selection.toString().trim();
  if (!answer.contains(range.endContainer)) {
    // A triple click selects up to the start of the next paragraph, which may be outside the answer. The end of the
    // selection is therefore moved back into the answer.
    range.setEnd(answer, answer.childNodes.length);
    if (range.toString().trim() !== text) return null;
  }
  if (start?.closest(CONTROLS) || range.cloneContents().querySelector(CONTROLS)) return null;
  return { text, answer, range };
}

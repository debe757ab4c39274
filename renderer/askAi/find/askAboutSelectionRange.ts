interface SelectedPassage {
  text: string;
  answer: HTMLElement;
  range: Range;
}

const CONTROLS = 'button, input, textarea, select, [contenteditable]:not([contenteditable="false"])';

const elementAt = (node: Node) => (node instanceof Element ? node : node.parentElement);

/** What is selected, when it lies in one complete answer and holds nothing but its text. */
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
    // Three clicks select a paragraph up to the beginning of what comes after it.
    range.setEnd(answer, answer.childNodes.length);
    if (range.toString().trim() !== text) return null;
  }
  if (start?.closest(CONTROLS) || range.cloneContents().querySelector(CONTROLS)) return null;
  return { text, answer, range };
}

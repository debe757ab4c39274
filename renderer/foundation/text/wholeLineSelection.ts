/**
 * Handles `mouseup` in an editable element. A triple click also selects the line break after the line, and typing would
 * then join it with the next line. This removes the line break from the selection.
 */
export function wholeLineSelection({ detail: clicks }: MouseEvent): void {
  const selection = getSelection();
  if (clicks >= 3 && selection?.toString().endsWith('\n')) selection.modify('extend', 'backward', 'character');
}

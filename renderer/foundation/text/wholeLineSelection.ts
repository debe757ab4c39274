/**
 * Call this on `mouseup` in an editable element. After a triple click, it removes the line break from the selection.
 * Otherwise, typing would join the line with the next one.
 */
export function wholeLineSelection({ detail: clicks }: MouseEvent): void {
  const selection = getSelection();
  if (clicks >= 3 && selection?.toString().endsWith('\n')) selection.modify('extend', 'backward', 'character');
}

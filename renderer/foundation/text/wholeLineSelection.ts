/**
 * Call this on `mouseup` in an editable element. After a triple click, or a double click behind a line, it removes the
 * line break from the selection. Otherwise, typing would join the line with the next one.
 */
export function wholeLineSelection({ detail: clicks }: MouseEvent): void {
  const selection = getSelection();
  const text = selection?.toString() ?? '';
  if (text === '\n' ? clicks >= 2 : clicks >= 3 && text.endsWith('\n'))
    selection?.modify('extend', 'backward', 'character');
}

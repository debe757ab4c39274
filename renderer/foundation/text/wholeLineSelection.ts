/**
 * For `mouseup` in an element that can be written in. A triple click takes the line together with the break behind it:
 * whoever types then would join the line with the next.
 */
export function wholeLineSelection({ detail: clicks }: MouseEvent): void {
  const selection = getSelection();
  if (clicks >= 3 && selection?.toString().endsWith('\n')) selection.modify('extend', 'backward', 'character');
}

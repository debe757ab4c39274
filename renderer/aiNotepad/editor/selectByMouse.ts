import { wholeLineSelection } from '../../foundation/text/wholeLineSelection';

/**
 * Handles `mousedown` in a note or an outline, so that the user can select a part of the selected text. Otherwise, the
 * browser would begin to drag the text, which Quill prevents, and nothing would be selected.
 */
export function leaveSelection({ button, detail, shiftKey, ctrlKey, target }: MouseEvent): void {
  const selection = getSelection();
  const isOnMark = target instanceof Element && target.matches('.ql-ui');
  // On a Mac, a click with Ctrl opens the menu for the selected text.
  const isPlainClick = button === 0 && detail === 1 && !shiftKey && !ctrlKey;
  if (selection?.type === 'Range' && isPlainClick && !isOnMark) selection.collapseToStart();
}

/**
 * Handles `mouseup` in a note or an outline. A click on a bullet puts the cursor before the bullet, where typed letters
 * would be lost. So this moves the cursor behind the bullet. A click just above the text of a table cell puts it at the
 * start of the text. So this moves it to the clicked letter. A triple click selects the line.
 */
export function selectByMouse(event: MouseEvent): void {
  const selection = getSelection();
  const line = selection?.anchorNode;
  const mark = line?.firstChild;
  const isOnMark = mark instanceof HTMLElement && mark.matches('.ql-ui') && selection?.anchorOffset === 0;
  if (line && isOnMark && selection?.focusNode === line && selection.focusOffset <= 1)
    selection.setBaseAndExtent(line, 1, line, event.detail >= 3 ? line.childNodes.length : 1);
  if (event.target instanceof HTMLTableCellElement && selection?.isCollapsed) {
    const text = document.createRange();
    text.selectNodeContents(event.target);
    const { top } = text.getBoundingClientRect();
    const position = event.clientY < top ? document.caretPositionFromPoint(event.clientX, top + 1) : null;
    if (position) selection.collapse(position.offsetNode, position.offset);
  }
  wholeLineSelection(event);
}

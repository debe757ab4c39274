import { wholeLineSelection } from '../../foundation/text/wholeLineSelection';

/**
 * Handles `mouseup` in a note or an outline. A click on a bullet puts the cursor before the bullet, where typed letters
 * would be lost. So this moves the cursor behind the bullet. A triple click selects the line.
 */
export function selectByMouse(event: MouseEvent): void {
  const selection = getSelection();
  const line = selection?.anchorNode;
  const mark = line?.firstChild;
  const isOnMark = mark instanceof HTMLElement && mark.matches('.ql-ui') && selection?.anchorOffset === 0;
  if (line && isOnMark && selection?.focusNode === line && selection.focusOffset <= 1)
    selection.setBaseAndExtent(line, 1, line, event.detail >= 3 ? line.childNodes.length : 1);
  wholeLineSelection(event);
}

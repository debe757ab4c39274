import { wholeLineSelection } from '../../foundation/text/wholeLineSelection';

/**
 * For `mouseup` in a note or an outline. A click on the mark of a list's line selects the place before the mark: letters
 * typed there are lost, or come to the line's end. Three take the line.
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

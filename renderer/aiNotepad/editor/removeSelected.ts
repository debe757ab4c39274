import type Quill from 'quill/core';
import { AttributeMap, type Range } from 'quill/core';
import { followEdit } from './followEdit';
import { isPlain } from './linesWithPaste';

/**
 * True when deleting the selection removes only whole lines, so that the lines around it aren't joined. False if the
 * whole text is selected and ends with an empty list item, because its bullet would remain.
 */
export function isBetweenLines(quill: Quill, { index, length }: Range): boolean {
  const [last, before] = quill.getLine(index + length);
  const isAll = length > 0 && length === quill.getLength() - 1;
  return quill.getLine(index)[1] === 0 && before === 0 && !(isAll && !isPlain(last?.formats() ?? {}));
}

/**
 * Deletes the selection. The text before and after it becomes one line, with the format of the first selected line. If
 * only whole lines were selected, the line below keeps its format, which Quill would change.
 */
export function removeSelected(quill: Quill, range: Range): void {
  const { index, length } = range;
  const [first] = quill.getLine(index);
  const [last] = quill.getLine(index + length);
  const change = isBetweenLines(quill, range) ? undefined : AttributeMap.diff(last?.formats(), first?.formats());
  const before = quill.getLength();
  quill.deleteText(index, length, 'user');
  // Formats the joined line. If Quill has kept a read-only line, no lines were joined.
  if (change && quill.getLength() === before - length)
    followEdit(quill, () => quill.formatLine(index, 1, change, 'user'));
  // Lets Quill add a cell to a table row that has lost one.
  followEdit(quill, () => quill.update('user'));
  quill.setSelection(index, 0, 'silent');
}

/** When the user types while text is selected, the text is deleted by `removeSelected` instead of by Quill. */
export function installTypingOver(quill: Quill): void {
  Object.assign(quill.getModule('input') as object, { deleteRange: (range: Range) => removeSelected(quill, range) });
}

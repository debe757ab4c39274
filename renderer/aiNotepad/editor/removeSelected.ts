import type Quill from 'quill/core';
import { AttributeMap, type Range } from 'quill/core';
import { isPlain } from './linesWithPaste';
import { withinLastUndoStep } from './withinLastUndoStep';

/**
 * True when only whole lines are selected, so that their deletion joins no other lines. False for the whole text if it
 * ends with an empty list item, whose bullet would remain.
 */
export function isBetweenLines(quill: Quill, { index, length }: Range): boolean {
  const [last, before] = quill.getLine(index + length);
  const isAll = length > 0 && length === quill.getLength() - 1;
  return quill.getLine(index)[1] === 0 && before === 0 && !(isAll && !isPlain(last?.formats() ?? {}));
}

/**
 * Deletes the selection. If it consists of whole lines, the line below keeps its format, which Quill would change.
 * Otherwise, the first and the last line are joined, with the format of the first.
 */
export function removeSelected(quill: Quill, range: Range): void {
  const { index, length } = range;
  const [first] = quill.getLine(index);
  const [last] = quill.getLine(index + length);
  const change = isBetweenLines(quill, range) ? undefined : AttributeMap.diff(last?.formats(), first?.formats());
  const before = quill.getLength();
  // Otherwise, undo would also remove the words that were typed in the last second before the deletion.
  quill.history.cutoff();
  quill.deleteText(index, length, 'user');
  // Formats the joined line. A read-only line in the selection isn't deleted, and then no lines are joined.
  if (change && quill.getLength() === before - length)
    withinLastUndoStep(quill, () => quill.formatLine(index, 1, change, 'user'));
  // Lets Quill add a cell to a table row that has lost one.
  withinLastUndoStep(quill, () => quill.update('user'));
  quill.setSelection(index, 0, 'silent');
}

/**
 * Deletes a selection with `removeSelected` when the user types over it. Quill itself could change the format of the
 * next line.
 */
export function installTypingOver(quill: Quill): void {
  Object.assign(quill.getModule('input') as object, { deleteRange: (range: Range) => removeSelected(quill, range) });
}

import type Quill from 'quill/core';
import { AttributeMap, type Range } from 'quill/core';
import { followEdit } from './followEdit';
import { isPlain } from './linesWithPaste';

/**
 * True when the selection begins and ends at the start of a line. False when the whole text is selected and ends with
 * an empty item, because that item would remain.
 */
export function isBetweenLines(quill: Quill, { index, length }: Range): boolean {
  const [last, before] = quill.getLine(index + length);
  const isAll = length > 0 && length === quill.getLength() - 1;
  return quill.getLine(index)[1] === 0 && before === 0 && !(isAll && !isPlain(last?.formats() ?? {}));
}

/**
 * Deletes the selection. The remaining parts of its lines are joined and get the format of the first line. If only
 * whole lines were selected, the line below keeps its format. Quill would change that too, and in an outline, the line
 * would then point to the wrong place in the transcript.
 */
export function removeSelected(quill: Quill, range: Range): void {
  const { index, length } = range;
  const [first] = quill.getLine(index);
  const [last] = quill.getLine(index + length);
  const change = isBetweenLines(quill, range) ? undefined : AttributeMap.diff(last?.formats(), first?.formats());
  const before = quill.getLength();
  quill.deleteText(index, length, 'user');
  // Read-only lines are not deleted, so there is nothing to join.
  if (change && quill.getLength() === before - length)
    followEdit(quill, () => quill.formatLine(index, 1, change, 'user'));
  // Lets Quill add a cell to a table row that has lost one.
  followEdit(quill, () => quill.update('user'));
  quill.setSelection(index, 0, 'silent');
}

/** Uses `removeSelected` when the user types over a selection, too. */
export function installTypingOver(quill: Quill): void {
  Object.assign(quill.getModule('input') as object, { deleteRange: (range: Range) => removeSelected(quill, range) });
}

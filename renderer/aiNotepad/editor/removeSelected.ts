import type Quill from 'quill/core';
import { AttributeMap, type Range } from 'quill/core';
import { followEdit } from './followEdit';
import { isPlain } from './linesWithPaste';

/**
 * Whether a selection begins and ends before the first letter of a line. An empty item at the end of a text is no line below
 * when all is selected: it would be what is left.
 */
export function isBetweenLines(quill: Quill, { index, length }: Range): boolean {
  const [last, before] = quill.getLine(index + length);
  const isAll = length > 0 && length === quill.getLength() - 1;
  return quill.getLine(index)[1] === 0 && before === 0 && !(isAll && !isPlain(last?.formats() ?? {}));
}

/**
 * Takes out what is selected. What is left of its lines is what the first one was. The editor's own way makes that of the
 * line below whole lines too, which in a written-up note takes the first one's place in the transcript.
 */
export function removeSelected(quill: Quill, range: Range): void {
  const { index, length } = range;
  const [first] = quill.getLine(index);
  const [last] = quill.getLine(index + length);
  const change = isBetweenLines(quill, range) ? undefined : AttributeMap.diff(last?.formats(), first?.formats());
  const before = quill.getLength();
  quill.deleteText(index, length, 'user');
  // Lines that can't be changed have stayed, and are not joined.
  if (change && quill.getLength() === before - length)
    followEdit(quill, () => quill.formatLine(index, 1, change, 'user'));
  // A row of a table that lost a cell gets another.
  followEdit(quill, () => quill.update('user'));
  quill.setSelection(index, 0, 'silent');
}

/** Letters typed over a selection take it out in the same way. */
export function installTypingOver(quill: Quill): void {
  Object.assign(quill.getModule('input') as object, { deleteRange: (range: Range) => removeSelected(quill, range) });
}

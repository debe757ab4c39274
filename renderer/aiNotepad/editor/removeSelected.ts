import type Quill from 'quill/core';
import { AttributeMap, Delta, type Range } from 'quill/core';
import { TableCell } from 'quill/formats/table';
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

const isRowStart = (line: unknown) => !(line instanceof TableCell) || line.cellOffset() === 0;

/** Deletes the selected text but no line breaks, so that the cells of a table stay in their columns. */
function emptyCells(quill: Quill, { index, length }: Range): void {
  const change = new Delta().retain(index);
  quill.getContents(index, length).eachLine((line) => void change.delete(line.length()).retain(1));
  // Without `chop`, a deletion that finds no text would become an undo step.
  quill.updateContents(change.chop(), 'user');
}

/**
 * Deletes the selection. If it consists of whole lines, the line below keeps its format, which Quill would change.
 * Otherwise, the first and the last line are joined, with the format of the first. If the selection ends in a table,
 * only text is deleted, unless whole rows or the whole table are selected.
 */
export function removeSelected(quill: Quill, range: Range): void {
  const { index, length } = range;
  const [first] = quill.getLine(index);
  const [last] = quill.getLine(index + length);
  const isBetween = isBetweenLines(quill, range);
  // Otherwise, undo would also remove the words that were typed in the last second before the deletion.
  quill.history.cutoff();

  const table = last instanceof TableCell && last !== first ? last.table() : null;
  const start = table ? quill.getIndex(table) : 0;
  const isWholeTable = table && start >= index && start + table.length() === index + length + 1;
  if (table && !isWholeTable && !(isBetween && isRowStart(first) && isRowStart(last))) {
    emptyCells(quill, range);
    quill.setSelection(index, 0, 'silent');
    return;
  }

  // Otherwise, a cell would remain when the whole text is deleted and it began with a table.
  const isTableFirst = first instanceof TableCell && last !== first && quill.getIndex(first.table()) === index;
  const kept = isTableFirst ? {} : first?.formats();
  const change = isBetween && !isWholeTable ? undefined : AttributeMap.diff(last?.formats(), kept);
  const before = quill.getLength();
  quill.deleteText(index, length, 'user');
  // Formats the joined line. A read-only line in the selection isn't deleted, and then no lines are joined.
  if (change && quill.getLength() === before - length)
    withinLastUndoStep(quill, () => quill.formatLine(index, 1, change, 'user'));
  // Lets Quill add a cell to a table row that has lost one.
  withinLastUndoStep(quill, () => quill.update('user'));
  quill.setSelection(index, 0, 'silent');
}

interface Input {
  deleteRange(range: Range): void;
  replaceText(range: Range, text?: string): boolean;
}

/**
 * Deletes a selection with `removeSelected` when the user types over it. Quill itself could change the format of the
 * next line.
 */
export function installTypingOver(quill: Quill): void {
  const input = quill.getModule('input') as Input;
  const replaceText = input.replaceText.bind(input);
  input.deleteRange = (range) => removeSelected(quill, range);
  input.replaceText = (range, text) => {
    const isReplaced = replaceText(range, text);
    // The browser adds letters that are typed at the end of a link behind the link. Without this, only the first letter
    // that is typed over a link would be part of it.
    const [link, next] = [range.index, range.index + 1].map((index) => quill.getFormat(index, 1).link);
    if (text?.length === 1 && link && link !== next)
      withinLastUndoStep(quill, () => quill.formatText(range.index, 1, 'link', false, 'user'));
    return isReplaced;
  };
}

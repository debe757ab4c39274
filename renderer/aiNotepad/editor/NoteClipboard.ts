import type Quill from 'quill/core';
import { AttributeMap, Delta, type Parchment, Range } from 'quill/core';
import { TableCell, tableId } from 'quill/formats/table';
import Clipboard from 'quill/modules/clipboard';
import { withoutAddedLines } from '../../foundation/messageText/withoutAddedLines';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { fillCells } from './fillCells';
import { inOneLine, withoutPageColour } from './installPasteRules';
import { keepListNumbers, keepWordNumbers, writeListNumbers } from './keepListNumbers';
import {
  depthOf,
  emptyLine,
  isPlain,
  kindOf,
  type Line,
  linesWithPaste,
  type Pasted,
  withEmptyLines,
} from './linesWithPaste';
import { finishPaste, firstPortion, insertRest } from './longPaste';
import { noteHtmlOf } from './noteHtml';
import { isBetweenLines, removeSelected } from './removeSelected';
import { tidyHtml } from './tidyHtml';
import { withinLastUndoStep } from './withinLastUndoStep';

interface ClipboardTexts {
  text?: string;
  html?: string;
}

interface Change {
  change: Delta;
  /** The rest of a long text, which is inserted later in portions. */
  rest?: Delta;
  /** The position of the cursor after the change. By default, it is behind the inserted text. */
  end?: number;
}

/**
 * The text that was last copied from a note or an outline, with details that its HTML lacks, for example whether the
 * last line break was copied.
 */
let own: (Pasted & { text: string; html: string; registry: Parchment.Registry }) | null = null;
atSessionEnd(() => {
  own = null;
});

const withPlainEnds = (text: string): string => text.replace(/\r\n?/g, '\n');

/**
 * Returns the text that was last copied from a note if the clipboard still contains it, otherwise null. Ignores line
 * breaks and tags that the system may have added to the HTML.
 */
function ownCopy({ text = '', html = '' }: ClipboardTexts): typeof own {
  const isOwn = own?.text === withPlainEnds(text) && (own.html ? withPlainEnds(html).includes(own.html) : !html);
  return isOwn ? own : null;
}

/** Replaces tabs by spaces, because the HTML of a saved note keeps tabs only in code. */
function replaceTabs({ ops }: Delta): void {
  for (const op of ops) if (typeof op.insert === 'string') op.insert = op.insert.replaceAll('\t', '    ');
}

function linesOf(text: Delta, { scroll }: Quill): Line[] {
  const lines: Line[] = [];
  text.eachLine((words, attributes) => void lines.push({ words: inOneLine(words, scroll), attributes }));
  return lines;
}

/**
 * Joins the lines, without the last line break. Each table row gets a new ID, because a pasted row would otherwise
 * merge with the copied one.
 */
function textOf(lines: readonly Line[]): Delta {
  const text = new Delta();
  let [row, name]: unknown[] = [];
  for (const [place, { words, attributes }] of lines.entries()) {
    const { table } = attributes;
    if (table !== row) name = tableId();
    row = table;
    for (const op of words.ops) text.push(op);
    if (place < lines.length - 1) text.insert('\n', table ? { ...attributes, table: name } : attributes);
  }
  return text;
}

/**
 * Returns the numbers, bullets and indentation of the selected lines as text. A part of a line, or a single item, is
 * copied without its marker, for example to search for it.
 */
function markersOf(quill: Quill, range: Range): string[] {
  const numbers: number[] = [];
  const markers = quill.getLines(0, range.index + range.length).map((line) => {
    const { list, indent = 0 } = line.formats() as { list?: string; indent?: number };
    numbers.length = list ? Math.min(numbers.length, indent + 1) : 0;
    if (list === 'ordered') numbers[indent] = (numbers[indent] ?? 0) + 1;
    const marker = { ordered: `${numbers[indent]}.`, checked: '- [x]', unchecked: '- [ ]', bullet: '-' }[list ?? ''];
    return marker ? `${'   '.repeat(indent)}${marker} ` : '';
  });
  const selected = markers.slice(-quill.getLines(range).length);
  const [, from] = quill.getLine(range.index);
  if (from > 0 || selected.length === 1) selected[0] = '';
  return selected;
}

/** Returns plain text. As in spreadsheets, the cells of a table row are separated by tabs. */
function plainTextOf(quill: Quill, range: Range): string {
  const rows = quill.getLines(range).map((line) => line.formats().table);
  const markers = markersOf(quill, range);
  const lines = quill.getText(range).split('\n');
  return lines.reduce((text, words, place) => {
    const row = rows[place];
    const gap = place === 0 ? '' : row && row === rows[place - 1] ? '\t' : '\n';
    return text + gap + (markers[place] ?? '') + words;
  }, '');
}

function copyOf(quill: Quill, { index, length }: Range, isCut: boolean): Pasted {
  const [, from] = quill.getLine(index);
  const [last, to] = quill.getLine(index + length);
  const hasEnd = to === 0;
  const text = quill.getContents(index, length);
  const lines = linesOf(hasEnd ? text : text.insert('\n', last?.formats()), quill);
  const isPart = lines.length === 1 && (from > 0 || (!hasEnd && to + 1 < (last?.length() ?? 0)));
  const attributesOf = ({ attributes }: Line) => (isPart ? {} : isCut ? attributes : kindOf(attributes));
  return { lines: lines.map((line) => ({ ...line, attributes: attributesOf(line) })), hasEnd };
}

/**
 * Moves up the items of a list whose first item is indented, as in AI notes. Quill puts them into an item without words,
 * which emails show as an empty bullet.
 */
function withoutEmptyItems(html: string): string {
  if (!/<li><[ou]l>/.test(html)) return html;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  // An item with a second list, for example numbers below bullets, stays. Otherwise, the second list would be lost.
  for (const list of body.querySelectorAll('li > :is(ol, ul)'))
    if (!list.previousSibling && !list.nextSibling) list.parentElement?.replaceWith(...list.children);
  return body.innerHTML;
}

/** Returns the start of a checklist item for emails, which show no checkboxes. Notes recognise it by its role. */
const checklistItem = (isDone: boolean) => `<li role="checkbox" aria-checked="${isDone}">${isDone ? '[x]' : '[ ]'} `;

/**
 * Prepares copied HTML for other programs. Emails show a gap below each `<p>`, nothing for an empty one, and no lines
 * between the cells of a table.
 */
const forEmails = (html: string): string =>
  html
    .replaceAll('<li data-list="checked">', checklistItem(true))
    .replaceAll('<li data-list="unchecked">', checklistItem(false))
    .replace(/<p\b[^>]*><\/p>/g, '<div><br></div>')
    .replace(/<p\b[^>]*>/g, '<div>')
    .replaceAll('</p>', '</div>')
    .replace(/<table\b[^>]*>/g, '<table border="1" cellspacing="0" cellpadding="4">');

/** Handles copy, cut and paste in notes and outlines. */
export class NoteClipboard extends Clipboard {
  /**
   * The last cut. Pasting it at the same place restores the text exactly, unless the user has edited or copied
   * something in between.
   */
  private lastCut: { index: number; copy: typeof own; step: { delta: Delta } } | null = null;

  /** True while text is read that is pasted into a numbered list. Its items get the next numbers of this list. */
  private isInNumberedList = false;

  /** Prepares the HTML of pasted texts and of stored notes. */
  protected override normalizeHTML(page: Document): void {
    keepWordNumbers(page);
    super.normalizeHTML(page);
    tidyHtml(page);
    if (!this.isInNumberedList) keepListNumbers(page);
  }

  override onCopy(range: Range, isCut: boolean): { text: string; html: string } {
    const { quill } = this;
    const html = forEmails(writeListNumbers(withoutEmptyItems(noteHtmlOf(quill, range))));
    const copy = { text: plainTextOf(quill, range), html };
    own = { ...copy, ...copyOf(quill, range, isCut), registry: quill.scroll.registry };
    return copy;
  }

  override onCaptureCopy(event: ClipboardEvent, isCut = false): void {
    const { quill } = this;
    const range = quill.getSelection();
    if (event.defaultPrevented || !range?.length) return;
    event.preventDefault();
    const { text, html } = this.onCopy(range, isCut);
    event.clipboardData?.setData('text/plain', text);
    event.clipboardData?.setData('text/html', html);
    if (isCut && quill.isEnabled()) this.cut(range);
  }

  private cut(range: Range): void {
    const { quill } = this;
    const { history } = quill;
    const before = history.stack.undo.at(-1);
    removeSelected(quill, range);
    history.cutoff();
    const step = history.stack.undo.at(-1);
    this.lastCut = step && step !== before ? { index: range.index, copy: own, step } : null;
  }

  /**
   * Returns the change that restores the last cut text, if that text is pasted where it was cut and nothing was edited
   * in between. Null otherwise.
   */
  private wayBack(index: number, pasted: ClipboardTexts): Change | null {
    const { lastCut, quill } = this;
    const isBack = index === lastCut?.index && ownCopy(pasted) === lastCut.copy;
    return isBack && quill.history.stack.undo.at(-1) === lastCut.step ? { change: lastCut.step.delta } : null;
  }

  override onPaste(selected: Range, pasted: ClipboardTexts): void {
    const { quill } = this;
    const range = finishPaste(quill) ? quill.getSelection(true) : selected;
    const { index, length } = range;
    const copy = this.read(pasted, index);
    const isBetween = isBetweenLines(quill, range);
    const isWhole = isBetween && copy === own && copy.hasEnd;
    // Makes the paste a separate undo step, which also restores the replaced selection.
    quill.history.cutoff();
    quill.history.currentRange = range;
    // When pasted words replace whole lines, the last line break stays, so that the next line isn't joined to the
    // words.
    const removed = length > 0 && isBetween && !isWhole ? length - 1 : length;
    if (removed === 0) this.insert(index, this.wayBack(index, pasted) ?? this.changeAt(index, copy, isWhole));
    else {
      removeSelected(quill, new Range(index, removed));
      withinLastUndoStep(quill, () => this.insert(index, this.changeAt(index, copy, isWhole)));
    }
  }

  private insert(index: number, { change, rest, end: cursor }: Change): void {
    const { quill } = this;
    const behind = quill.getLength() - index;
    quill.updateContents(change, 'user');
    // Lets Quill add the missing cells when a table row has fewer than the others.
    quill.update('user');
    const end = cursor ?? quill.getLength() - behind;
    // Not "silent", because the undo history has to know the new position.
    quill.setSelection(end, 0, 'api');
    quill.scrollSelectionIntoView();
    if (rest) insertRest(quill, end, rest);
    else quill.history.cutoff();
  }

  /** True in the editor of an outline, which the AI has written. */
  private isWriteUp(): boolean {
    return this.quill.scroll.query('ai-id') !== null;
  }

  /** Converts the clipboard's content to lines that suit the place where they are pasted. */
  private read(pasted: ClipboardTexts, index: number): Pasted {
    const { quill } = this;
    const formats = quill.getFormat(index);
    const copy = ownCopy(pasted);
    const isCode = Boolean(formats['code-block']);
    if (copy && !isCode && copy.registry === quill.scroll.registry) return copy;

    const { html = '' } = pasted;
    const text = withPlainEnds(pasted.text ?? '');
    const isText = isCode || !html;
    const isWriteUp = this.isWriteUp();
    this.isInNumberedList = formats.list === 'ordered';
    const read = linesOf(
      isText ? new Delta().insert(text, formats) : withoutPageColour(this.convert({ html, text })),
      quill,
    );
    this.isInNumberedList = false;
    const converted = read.map(({ words, attributes }) => {
      const { table, ...kind } = isText ? {} : kindOf(attributes);
      if (isWriteUp && kind.list) kind.list = 'bullet';
      // A single copied cell is pasted as text, not as a table.
      const isCell = table !== undefined && (isWriteUp || read.length > 1);
      if (!isCode && !kind['code-block'] && !isWriteUp) replaceTabs(words);
      return { words, attributes: isCell ? { ...kind, table } : kind };
    });
    const lines = isText ? converted : withEmptyLines(converted, withoutAddedLines(text, html));
    // Removes empty lines, which would become empty list items. If the user pastes only a space, it is kept.
    const hasWords = ({ ops }: Delta) => ops.some(({ insert }) => typeof insert !== 'string' || insert.trim() !== '');
    const isFull = ({ words, attributes }: Line) => hasWords(words) || !isPlain(attributes);
    return {
      lines: lines.length > 1 && (formats.list || isWriteUp) ? lines.filter(isFull) : lines,
      hasEnd: copy ? copy.hasEnd : lines.length > 1 && text.endsWith('\n'),
    };
  }

  private changeAt(index: number, copy: Pasted, isWhole: boolean): Change {
    const { quill } = this;
    const [line, before] = quill.getLine(index);
    const attributes = line?.formats() ?? {};
    const behind = (line?.length() ?? 1) - 1 - before;
    const filled = line instanceof TableCell && fillCells(quill, line, copy.lines);
    if (filled) return filled;
    let lines: Line[];
    if (attributes.table) lines = [{ words: inOneLine(textOf(copy.lines), quill.scroll), attributes }];
    else if (isWhole) lines = [...copy.lines, emptyLine(attributes)];
    else {
      const [below] = quill.getLine(index + (behind > 0 ? 0 : 1));
      lines = linesWithPaste(copy, {
        hasWordsBefore: before > 0,
        hasWordsBehind: behind > 0,
        attributes,
        depthBelow: depthOf(below?.formats() ?? {}),
        isWriteUp: this.isWriteUp(),
      });
      // Only rows that were copied from a note are added to the table above. Other rows, whose IDs are numbers instead of
      // strings, get an empty line above them. At the top of a note, it leaves room for the title.
      const [above] = quill.getLine(Math.max(0, index - before - 1));
      const isApart = index === before || above?.formats().table;
      if (typeof lines[0]?.attributes.table === 'number' && isApart) lines.unshift(emptyLine());
    }
    const text = textOf(lines);
    const portion = this.isWriteUp() ? text.length() : firstPortion(text);
    const change = new Delta()
      .retain(index)
      .concat(text.slice(0, portion))
      .retain(behind)
      .retain(1, AttributeMap.diff(attributes, lines.at(-1)?.attributes));
    return { change, ...(portion < text.length() && { rest: text.slice(portion) }) };
  }
}

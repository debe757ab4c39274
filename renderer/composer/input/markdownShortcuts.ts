import { letterOf } from '../../foundation/controls/letterOf';
import { isMacPlatform } from '../../foundation/isMacPlatform';
import { attempt } from './attempt';
import { deleteSelection, pasteCaretAt } from './caret';
import { isCaretInPill, pillAround } from './caretInPill';
import { contentBetween } from './touchedPills';

export const markdownMarkers = { bold: '**', italic: '_', code: '`', strike: '~~' } as const;

type MarkdownFormat = keyof typeof markdownMarkers;

/** Markdown has no underline. Ctrl+U is only listed so that Chromium doesn't underline the text. */
const formatByKey: Record<string, MarkdownFormat | 'underline'> = { b: 'bold', i: 'italic', e: 'code', u: 'underline' };

export function markdownFormatOf(event: KeyboardEvent, isMac = isMacPlatform): MarkdownFormat | 'underline' | null {
  const [isCommand, isOther] = isMac ? [event.metaKey, event.ctrlKey] : [event.ctrlKey, event.metaKey];
  if (!isCommand || isOther || event.altKey) return null;
  const letter = letterOf(event);
  if (event.shiftKey) return letter === 'x' ? 'strike' : null;
  return Object.hasOwn(formatByKey, letter) ? (formatByKey[letter] ?? null) : null;
}

/**
 * Returns the DOM position before or behind a character. These differ at the end of a mention: the position behind its
 * last character is inside the mention, and the one before the next character is outside.
 */
function placeBeside(input: HTMLElement, index: number, side: 'before' | 'behind'): [node: Node, offset: number] {
  const texts = document.createTreeWalker(input, NodeFilter.SHOW_TEXT);
  let passed = 0;
  while (texts.nextNode()) {
    const text = texts.currentNode;
    const length = text.nodeValue?.length ?? 0;
    if (index < passed + length) return [text, index - passed + (side === 'before' ? 0 : 1)];
    passed += length;
  }
  return [input, input.childNodes.length];
}

function selectText(input: HTMLElement, from: number, to: number): void {
  const [start, startOffset] = placeBeside(input, from, 'before');
  const [end, endOffset] = to > from ? placeBeside(input, to - 1, 'behind') : [start, startOffset];
  getSelection()?.setBaseAndExtent(start, startOffset, end, endOffset);
}

const LIST_MARK = String.raw`(?:[-*+]|\d+[.)])(?:\s|&nbsp;)+`;
const listMark = new RegExp(`^${LIST_MARK}`);
/** Matches line breaks in HTML, together with the spaces around them and the list mark of the next line. */
const LINE_START = String.raw`((?:\s|&nbsp;)*(?:<br>(?:\s|&nbsp;)*)+(?:${LIST_MARK})?)`;

const isWordCharacter = (character = '') => /[\p{L}\p{N}_]/u.test(character);

/**
 * Returns where the selected text starts and ends. Mentions are always included as a whole. Spaces at both ends are
 * left out, because marks such as ** have no effect next to a space. So is the list mark of the first of several lines.
 */
function chosenText(input: HTMLElement, chosen: Range): [from: number, to: number] {
  const range = chosen.cloneRange();
  const [first, last] = [pillAround(range.startContainer), pillAround(range.endContainer)];
  if (first) range.setStartBefore(first);
  if (last) range.setEndAfter(last);
  const text = range.toString();
  const before = document.createRange();
  before.selectNodeContents(input);
  before.setEnd(range.startContainer, range.startOffset);
  const from = before.toString().length + text.length - text.trimStart().length;
  const mark = range.cloneContents().querySelector('br') && text.trim().match(listMark);
  return [from + (mark ? mark[0].length : 0), from + text.trim().length];
}

/** True when there are markdown marks on both sides of the text. Underscores inside a word don't count as marks. */
function isBetween(text: string, from: number, to: number, marker: string): boolean {
  const { length } = marker;
  const hasMarks = text.slice(Math.max(0, from - length), from) === marker && text.slice(to, to + length) === marker;
  const isInWord = isWordCharacter(text[from - 2]) || isWordCharacter(text[to + 1]);
  return hasMarks && !(marker === '_' && isInWord);
}

/**
 * Moves the caret behind a closing mark such as **, and the spaces at both ends of the marked text out of the marks. If
 * there is no text between the marks, deletes them instead. False when the caret isn't before a closing mark.
 */
function leaveMarks(input: HTMLElement, caret: Range, at: number, marker: string): boolean {
  const { length } = marker;
  const text = input.textContent ?? '';
  if (text.slice(at, at + length) !== marker) return false;
  const ahead = caret.cloneRange();
  ahead.setEnd(...placeBeside(input, at + length - 1, 'behind'));
  if (ahead.cloneContents().querySelector('br')) return false;
  const opening = text.lastIndexOf(marker, at - length);
  const inside = text.slice(opening + length, at);
  const start = inside.match(/^\s+(?=\S)/)?.[0] ?? '';
  // After an even number of marks, the text before the caret isn't bold: "**so** good|**bad**".
  const isText = !/^\s/.test(inside) || (start && text.slice(0, at).split(marker).length % 2 === 0);
  const isOpen = opening >= 0 && at >= length && isText;
  if (!isOpen || (marker === '_' && (isWordCharacter(text[opening - 1]) || isWordCharacter(text[at + length]))))
    return false;
  if (start) {
    selectText(input, opening, opening + length + start.length);
    pasteCaretAt('text', start + marker);
  }
  const blanks = inside.slice(inside.trimEnd().length);
  selectText(input, inside ? at - blanks.length : opening, at + length);
  if (!inside) deleteSelection();
  else if (blanks) pasteCaretAt('text', marker + blanks);
  else getSelection()?.collapseToEnd();
  return true;
}

/** Adds marks such as ** around the selected text, or removes them. False when nothing was done. */
export function toggleMarkdownWrap(document: Document, input: HTMLElement, marker: string): boolean {
  const { length } = marker;
  const done = attempt('toggleMarkdownWrap', () => {
    const selection = document.getSelection();
    if (!selection?.rangeCount) return false;
    const range = selection.getRangeAt(0);
    if (!input.contains(range.startContainer) || !input.contains(range.endContainer)) return false;
    const [from, to] = chosenText(input, range);
    if (range.collapsed || from === to) {
      if (isCaretInPill()) return false;
      selection.collapseToEnd();
      if (leaveMarks(input, selection.getRangeAt(0), from, marker)) return true;
      pasteCaretAt('text', marker + marker);
      selectText(input, from + length, from + length);
      return true;
    }

    const text = input.textContent ?? '';
    const chosen = text.slice(from, to);
    const hasOwnMarks = chosen.length > 2 * length && chosen.startsWith(marker) && chosen.endsWith(marker);
    const [outer, inner] = isBetween(text, from, to, marker) ? [length, 0] : [0, hasOwnMarks ? length : 0];
    const added = outer + inner > 0 ? '' : marker;
    const [start, end] = [from - outer, to + outer];
    const [node] = placeBeside(input, start, 'before');
    if (node === placeBeside(input, end - 1, 'behind')[0] && !pillAround(node)) {
      // Replaces the text and its marks in one change, so that a single undo reverts it.
      selectText(input, start, end);
      pasteCaretAt('text', added + chosen.slice(inner, chosen.length - inner) + added);
    } else {
      const content = contentBetween(placeBeside(input, start, 'before'), placeBeside(input, end - 1, 'behind'));
      // `pasteCaretAt` encloses text before a mention in a <span>.
      const html = content.innerHTML.replace(/<\/?span>/g, '');
      selectText(input, start, end);
      // Each line gets its own marks. In Markdown, marks have no effect across paragraphs or list items.
      const mark = marker.replace(/\*/g, '\\*');
      const changed = added
        ? marker + html.replace(new RegExp(LINE_START, 'g'), `${marker}$1${marker}`) + marker
        : html.slice(length, -length).replace(new RegExp(mark + LINE_START + mark, 'g'), '$1');
      pasteCaretAt('html', changed);
    }
    const growth = (input.textContent ?? '').length - text.length;
    selectText(input, start + added.length, end + growth - added.length);
    return true;
  });
  return done ?? false;
}

import { isMacPlatform } from '../../foundation/isMacPlatform';
import { attempt } from './attempt';
import { getCaretIndex, pasteCaretAt } from './caret';

export const markdownMarkers = { bold: '**', italic: '_', code: '`', strike: '~~' } as const;

export type MarkdownFormat = keyof typeof markdownMarkers;

/** Underlining has no marker; its key is taken, so that the engine doesn't underline either. */
const formatByKey: Record<string, MarkdownFormat | 'underline'> = { b: 'bold', i: 'italic', e: 'code', u: 'underline' };

/** The letter, also where the keyboard writes another script. */
function letterOf({ key, code }: KeyboardEvent): string {
  if (/^[a-z]$/i.test(key)) return key.toLowerCase();
  return code?.startsWith('Key') ? code.slice(3).toLowerCase() : '';
}

export function markdownFormatOf(event: KeyboardEvent, isMac = isMacPlatform): MarkdownFormat | 'underline' | null {
  const [isCommand, isOther] = isMac ? [event.metaKey, event.ctrlKey] : [event.ctrlKey, event.metaKey];
  if (!isCommand || isOther || event.altKey) return null;
  const letter = letterOf(event);
  if (event.shiftKey) return letter === 'x' ? 'strike' : null;
  return Object.hasOwn(formatByKey, letter) ? (formatByKey[letter] ?? null) : null;
}

/** Selects the text between two caret indices. */
function selectText(input: HTMLElement, from: number, to: number): void {
  const texts = document.createTreeWalker(input, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  let before = 0;
  while (texts.nextNode()) {
    const text = texts.currentNode;
    const length = text.nodeValue?.length ?? 0;
    if (from >= before && from < before + length) range.setStart(text, from - before);
    if (to > before && to <= before + length) {
      range.setEnd(text, to - before);
      break;
    }
    before += length;
  }
  const selection = getSelection();
  selection?.removeAllRanges();
  selection?.addRange(range);
}

const isWordCharacter = (character = '') => /[\p{L}\p{N}_]/u.test(character);

/** How many characters beside the selection are replaced with it, and what by: the text itself is between the marks. */
function wrapText(text: string, from: number, to: number, marker: string) {
  const { length } = marker;
  const chosen = text.slice(from, to);
  const isBetween = text.slice(Math.max(0, from - length), from) === marker && text.slice(to, to + length) === marker;
  // Underscores inside a word are a part of it.
  const isInWord = marker === '_' && (isWordCharacter(text[from - 2]) || isWordCharacter(text[to + 1]));
  if (isBetween && !isInWord) return { beside: length, mark: '', chosen };
  if (chosen.length > 2 * length && chosen.startsWith(marker) && chosen.endsWith(marker)) {
    return { beside: 0, mark: '', chosen: chosen.slice(length, -length) };
  }
  return { beside: 0, mark: marker, chosen };
}

/** Puts the marks around what is selected, or takes them away. Tells whether it did. */
export function toggleMarkdownWrap(document: Document, input: HTMLElement, marker: string): boolean {
  const done = attempt('toggleMarkdownWrap', () => {
    const selection = document.getSelection();
    if (!selection?.rangeCount) return false;
    const range = selection.getRangeAt(0);
    const { startContainer, startOffset, endContainer, endOffset } = range;
    if (!input.contains(startContainer) || !input.contains(endContainer)) return false;

    if (range.collapsed) {
      pasteCaretAt('text', marker + marker);
      const { focusNode, focusOffset } = selection;
      selection.collapse(focusNode, focusOffset - marker.length);
    } else if (startContainer === endContainer && startContainer.nodeType === Node.TEXT_NODE) {
      const { beside, mark, chosen } = wrapText(startContainer.nodeValue ?? '', startOffset, endOffset, marker);
      selection.setBaseAndExtent(startContainer, startOffset - beside, endContainer, endOffset + beside);
      pasteCaretAt('text', mark + chosen + mark);
      const end = getCaretIndex(input) - mark.length;
      selectText(input, end - chosen.length, end);
    } else {
      const start = document.createRange();
      start.setStart(startContainer, startOffset);
      selection.collapse(endContainer, endOffset);
      pasteCaretAt('text', marker);
      const end = getCaretIndex(input);
      selection.collapse(start.startContainer, start.startOffset);
      pasteCaretAt('text', marker);
      selectText(input, end + marker.length, end + marker.length);
      selection.collapseToEnd();
    }
    return true;
  });
  return done ?? false;
}

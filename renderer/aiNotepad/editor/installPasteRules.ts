import type Quill from 'quill/core';
import { type AttributeMap, Delta, Parchment } from 'quill/core';
import { highlightColour } from './noteEditorHelpers';

const SMALLEST_HEADING = 3;

type ChangeAttributes = (attributes: AttributeMap) => AttributeMap;

const withAttributes = (text: Delta, change: ChangeAttributes): Delta =>
  text.reduce((changed, { insert, attributes }) => changed.insert(insert ?? '', change(attributes ?? {})), new Delta());

/** Removes the background colour that browsers copy from web pages. Only the highlight colour of notes is kept. */
export const withoutPageColour = (text: Delta): Delta =>
  withAttributes(text, ({ background, ...rest }) => (background === highlightColour ? { ...rest, background } : rest));

/**
 * Joins several lines with spaces, because a table cell holds only one line. The result has no line break at its end.
 */
export function inOneLine(text: Delta, scroll: Parchment.ScrollBlot, own: AttributeMap = {}): Delta {
  const isInline = ([name]: [string, unknown]) => scroll.query(name, Parchment.Scope.BLOCK) === null;
  const cell = withAttributes(text, (attributes) => ({
    ...Object.fromEntries(Object.entries(attributes).filter(isInline)),
    ...own,
  }));
  const last = cell.ops.at(-1)?.insert;
  const hasEnd = typeof last === 'string' && last.endsWith('\n');
  const line = cell.slice(0, cell.length() - (hasEnd ? 1 : 0));
  for (const part of line.ops)
    if (typeof part.insert === 'string') part.insert = part.insert.replace(/(?<!\s)\s*\n\s*/g, ' ');
  return line;
}

/** Converts a table cell to a single line, so that the table stays intact. */
function matchCell(node: Node, text: Delta, scroll: Parchment.ScrollBlot): Delta {
  const row = (node as HTMLElement).getAttribute('data-row');
  const own = row ? { table: row } : {};
  return inOneLine(text, scroll, own).insert('\n', own);
}

/** Recognises checklist items of web pages by their checkbox or their ARIA role. */
function matchChecklistItem(node: Node, text: Delta): Delta {
  const item = node as HTMLElement;
  const box = item.querySelector<HTMLInputElement>('input[type="checkbox"]');
  const isOwn = box?.closest('li') === item;
  if (!isOwn && item.getAttribute('role') !== 'checkbox') return text;
  const isDone = isOwn ? box?.hasAttribute('checked') : item.getAttribute('aria-checked') === 'true';
  const [first] = text.ops;
  if (typeof first?.insert === 'string') {
    // Answers of Ask AI contain "[x]" for programs that show no checkboxes.
    first.insert = first.insert.replace(/^\s*(?:\[[ x]\]\s+)?/, '') || (text.ops.length > 1 ? '' : '\n');
    // The words follow separately if they are bold.
    if (!first.insert) text.ops.shift();
  }
  return withAttributes(text, (attributes) => ({ list: isDone ? 'checked' : 'unchecked', ...attributes }));
}

const matchSmallHeading = (_node: Node, text: Delta): Delta =>
  withAttributes(text, (attributes) => ({ ...attributes, header: SMALLEST_HEADING }));

/** Keeps struck text. Quill only recognises `<s>`. */
const matchStruckText = (_node: Node, text: Delta): Delta =>
  withAttributes(text, (attributes) => ({ ...attributes, strike: true }));

/** Replaces non-breaking spaces in code, which older versions of the app have stored. Such code doesn't run. */
function matchCode(_node: Node, text: Delta): Delta {
  for (const op of text.ops) if (typeof op.insert === 'string') op.insert = op.insert.replaceAll('\u00A0', ' ');
  return text;
}

/** Removes the line break that word processors write behind `<br>`. The next line would begin with a space. */
function matchLineStart(node: Node, text: Delta): Delta {
  const isBehindBreak = node.previousSibling?.nodeName === 'BR' && node.textContent?.startsWith('\n');
  return isBehindBreak && text.slice(0, 1).ops[0]?.insert === ' ' ? text.slice(1) : text;
}

/**
 * Keeps the spaces and line breaks of web pages that show them, such as chats and code editors. Quill would only do so
 * in a `<pre>` element.
 */
function matchShownSpaces(node: Node, text: Delta): Delta {
  const styled = node.parentElement?.closest<HTMLElement>('[style*="white-space"]');
  if (text.length() === 0 || !styled || !/^(?:pre|break)/.test(styled.style.whiteSpace)) return text;
  const data = (node.textContent ?? '').replaceAll('\u00A0', ' ');
  // Quill has already added a line break to text that is followed by a new block.
  const isLineEnd = text.slice(text.length() - 1).ops[0]?.insert === '\n';
  return new Delta().insert(isLineEnd && !data.endsWith('\n') ? `${data}\n` : data);
}

/** Keeps the lines and spaces of pasted text as the other program shows them. */
export function installTextRules({ clipboard }: Quill): void {
  clipboard.addMatcher(Node.TEXT_NODE, matchLineStart);
  clipboard.addMatcher(Node.TEXT_NODE, matchShownSpaces);
}

/** Converts HTML from other programs to the formats of notes, in pasted texts and in stored ones. */
export function installPasteRules(quill: Quill): void {
  const { clipboard } = quill;
  installTextRules(quill);
  clipboard.addMatcher('td, th', matchCell);
  clipboard.addMatcher('li', matchChecklistItem);
  clipboard.addMatcher('h4, h5, h6', matchSmallHeading);
  clipboard.addMatcher('del', matchStruckText);
  clipboard.addMatcher('pre', matchCode);
  clipboard.addMatcher('script', () => new Delta());
}

import type Quill from 'quill/core';
import { type AttributeMap, Delta, Parchment } from 'quill/core';
import { highlightColour } from './noteEditorHelpers';

const SMALLEST_HEADING = 3;

type ChangeAttributes = (attributes: AttributeMap) => AttributeMap;

const withAttributes = (text: Delta, change: ChangeAttributes): Delta =>
  text.reduce((changed, { insert, attributes }) => changed.insert(insert ?? '', change(attributes ?? {})), new Delta());

/** Browsers copy the colour of a page along with its words, as if they were marked. Notes have one marker. */
export const withoutPageColour = (text: Delta): Delta =>
  withAttributes(text, ({ background, ...rest }) => (background === highlightColour ? { ...rest, background } : rest));

/** What stands in a cell as one line, without its end. What another program has put into several stands in it side by side. */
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

/** A cell holds one line, and the table stays whole. */
function matchCell(node: Node, text: Delta, scroll: Parchment.ScrollBlot): Delta {
  const row = (node as HTMLElement).getAttribute('data-row');
  const own = row ? { table: row } : {};
  return inOneLine(text, scroll, own).insert('\n', own);
}

/** Web pages draw their checklists with boxes, or say what an item is. */
function matchChecklistItem(node: Node, text: Delta): Delta {
  const item = node as HTMLElement;
  const box = item.querySelector<HTMLInputElement>('input[type="checkbox"]');
  const isOwn = box?.closest('li') === item;
  if (!isOwn && item.getAttribute('role') !== 'checkbox') return text;
  const isDone = isOwn ? box?.hasAttribute('checked') : item.getAttribute('aria-checked') === 'true';
  const [first] = text.ops;
  if (typeof first?.insert === 'string') first.insert = first.insert.trimStart() || '\n';
  return withAttributes(text, (attributes) => ({ list: isDone ? 'checked' : 'unchecked', ...attributes }));
}

const matchSmallHeading = (_node: Node, text: Delta): Delta =>
  withAttributes(text, (attributes) => ({ ...attributes, header: SMALLEST_HEADING }));

/** Turns what other programs write into the form of notes, in pasted texts and in stored ones. */
export function installPasteRules(quill: Quill): void {
  const { clipboard } = quill;
  clipboard.addMatcher('td, th', matchCell);
  clipboard.addMatcher('li', matchChecklistItem);
  clipboard.addMatcher('h4, h5, h6', matchSmallHeading);
  clipboard.addMatcher('script', () => new Delta());
}

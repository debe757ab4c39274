import { collapseSpaces } from '../../../common/collapseSpaces';
import { escapeHtmlText } from '../../foundation/messageText/editorHtml';
import { decodeNoteEntities } from '../../foundation/messageText/htmlEntities';

const toLine = (html: string, tagsBecome: string) => {
  const text = html.replace(/<br\s*\/?>/gi, ' ').replace(/<[^<>]*>/g, tagsBecome);
  return decodeNoteEntities(text.replace(/\s+/g, ' ')).trim();
};

/** Converts plain text to the editor's HTML, with a paragraph for each line. */
export function noteHtmlFromText(text: string | null | undefined): string {
  if (!text?.trim()) return '';
  return text
    .split(/\r\n?|\n/)
    .map((line) => (line.trim() ? `<p>${escapeHtmlText(line)}</p>` : '<p><br></p>'))
    .join('');
}

const listTypeOf = (attributes: string) => /\bdata-list\s*=\s*["']?([\w-]+)/i.exec(attributes)?.[1];

const listMarks: Readonly<Record<string, (number: number) => string>> = {
  ordered: (number) => `${number}.`,
  checked: () => '[x]',
  unchecked: () => '[ ]',
};

/** Text of a table row, with a bar between the cells. */
function rowText(html: string): string {
  const cells = html.split(/<\/t[dh]\s*>/i).map((cell) => toLine(cell, ''));
  return cells.some(Boolean) ? cells.slice(0, -1).join(' | ').trim() : '';
}

/** Matches the start or end of a list, or another block. A list item ends where its sub-items begin. */
const PARTS = /<(\/?[ou]l)\b|<(h[1-6]|p|li|tr|blockquote|pre)\b([^>]*)>([\s\S]*?)(?=<\/\2\s*>|<[ou]l\b)/gi;

/** Converts a note to plain text. Headings and list items keep their marks, for example "# " and "1.". */
export function noteHtmlToPlainText(html: string | null | undefined): string {
  if (!html) return '';
  const lines: string[] = [];
  const lists: Array<{ unmarked: string; number: number }> = [];
  for (const [, edge = '', tag = '', attributes = '', content = ''] of html.matchAll(PARTS)) {
    if (edge.startsWith('/')) lists.pop();
    // The editor saves numbered lists as `<ol>` without the types of the items.
    else if (edge) lists.push({ unmarked: /ol/i.test(edge) ? 'ordered' : 'bullet', number: 0 });
    const text = tag.toLowerCase() === 'tr' ? rowText(content) : toLine(content, '');
    const list = tag.toLowerCase() === 'li' && lists.at(-1);
    if (list) {
      const marked = listTypeOf(attributes);
      if (marked) list.unmarked = 'bullet';
      const type = marked ?? list.unmarked;
      if (type !== 'ordered') list.number = 0;
      else if (text) list.number += 1;
      if (text) lines.push(`${'  '.repeat(lists.length - 1)}${listMarks[type]?.(list.number) ?? '-'} ${text}`);
      continue;
    }
    const level = /^h(\d)$/i.exec(tag)?.[1];
    if (text) lines.push(level ? `${'#'.repeat(Number(level))} ${text}` : text);
  }
  return lines.length ? lines.join('\n') : toLine(html, ' ');
}

/** Adds an item to the bullet list at the end of the note, or starts a new list. */
export function appendBulletToNoteHtml(html: string | null | undefined, text: string): string {
  const line = escapeHtmlText(collapseSpaces(text));
  if (!line) return html ?? '';
  const note = (html ?? '').replace(/(?:(?<!\s)\s*<p\b[^<>]*>\s*(?:<br\s*\/?>\s*)?<\/p>)+\s*$/i, '');
  const end = /<\/(ol|ul)>\s*$/i.exec(note);
  if (end) {
    const lastItem = [...note.matchAll(/<li\b([^>]*)>/gi)].at(-1)?.[1] ?? '';
    const isMarked = /\bdata-list\s*=/i.test(lastItem);
    const isBullet = isMarked && listTypeOf(lastItem) === 'bullet';
    const isPlain = !isMarked && end[1]?.toLowerCase() === 'ul';
    if (isBullet || isPlain)
      return `${note.slice(0, end.index)}${isPlain ? '<li>' : '<li data-list="bullet">'}${line}</li>${note.slice(end.index)}`;
  }
  return `${note}<ol><li data-list="bullet">${line}</li></ol>`;
}

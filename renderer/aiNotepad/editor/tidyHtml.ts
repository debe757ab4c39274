import { simplifyTables } from './simplifyTables';
import { splitMergedCells } from './splitMergedCells';

/** Matches the alternative text of an emoji, which web chats copy as an image. */
const EMOJI = /^[\p{Emoji_Presentation}\p{Extended_Pictographic}][\p{Emoji_Component}\p{Extended_Pictographic}]*$/u;

/** Removes column definitions and the white space between rows and cells, which the editor would read as text. */
function removeSpaceInTables(page: Document): void {
  for (const part of page.querySelectorAll('table, thead, tbody, tfoot, tr'))
    for (const child of [...part.childNodes])
      if (child.nodeType === Node.TEXT_NODE || child.nodeName === 'COLGROUP') child.remove();
}

/** Separates the content of list items from their sub-items. Quill would join them after white space or an image. */
function separateSubItems(page: Document): void {
  for (const list of page.querySelectorAll('li > ul, li > ol')) {
    const before = list.previousSibling;
    if (before?.nodeType === Node.TEXT_NODE && !before.textContent?.trim()) before.remove();
    if (list.previousSibling?.nodeName === 'IMG') list.before(page.createElement('br'));
  }
}

/**
 * Converts lists from Word on the web. It writes a separate list for each item, and the level of a sub-item only as an
 * attribute.
 */
function convertWordLists(page: Document): void {
  for (const list of page.querySelectorAll('div > :is(ul, ol):only-child')) {
    const box = list.parentElement;
    if (box?.textContent === list.textContent) box.replaceWith(list);
  }
  for (const item of page.querySelectorAll('li[data-aria-level]'))
    item.classList.add(`ql-indent-${Number(item.getAttribute('data-aria-level')) - 1}`);
}

/** Restores the `<pre>` element that browsers leave out when the user copies some lines of a code block. */
function markCodeLines({ body }: Document): void {
  const [code, ...more] = body.children;
  const text = code?.textContent?.trim() ?? '';
  if (code?.nodeName !== 'CODE' || more.length > 0 || !text.includes('\n') || body.textContent?.trim() !== text) return;
  code.replaceWith(document.createElement('pre'));
  body.querySelector('pre')?.append(code);
}

/**
 * Prepares HTML from other programs for the editor, which would otherwise lose lines, list levels or images of it. Also
 * used for stored notes.
 */
export function tidyHtml(page: Document): void {
  markCodeLines(page);
  convertWordLists(page);
  separateSubItems(page);
  removeSpaceInTables(page);
  simplifyTables(page);
  splitMergedCells(page);
  // Online documents copy an image of the checkbox with each checklist item.
  for (const box of page.querySelectorAll('li[role="checkbox"] > img')) box.remove();
  for (const image of page.querySelectorAll('img')) if (EMOJI.test(image.alt)) image.replaceWith(image.alt);
}

import { addMarker, listNumbers } from '../../foundation/messageText/listNumbers';

function nodeAbove({ previousSibling: above }: Node): Node | null {
  return above?.nodeType === Node.TEXT_NODE && !above.textContent?.trim() ? nodeAbove(above) : above;
}

/**
 * Keeps the numbers of lists and headings from Word, which are text in front of each item. Quill would remove them, and
 * begin with 1 again below each paragraph.
 */
export function keepWordNumbers(page: Document): void {
  for (const marker of page.querySelectorAll('[style*="mso-list:Ignore" i]')) {
    const item = marker.closest('p, h1, h2, h3, h4, h5, h6');
    const number = marker.textContent.trim();
    if (!item || !/^\d/.test(number)) continue;
    if (item.nodeName !== 'P' || /\.\d/.test(number)) {
      item.removeAttribute('style');
      marker.replaceWith(`${number} `);
    } else if (/\blevel1\b/.test(item.getAttribute('style') ?? '')) {
      marker.remove();
      const list = page.createElement('ol');
      list.start = Number.parseInt(number, 10);
      list.appendChild(page.createElement('li')).append(...item.childNodes);
      item.replaceWith(list);
    }
  }
}

/** True for an item with several paragraphs or lines, besides its sub-items. */
function hasSeveralLines(item: Element): boolean {
  const own = item.cloneNode(true) as Element;
  for (const list of own.querySelectorAll('ul, ol')) list.remove();
  for (const part of own.querySelectorAll('br, p, div, pre')) {
    part.before('\0');
    part.after('\0');
  }
  return own.textContent.split('\0').filter((line) => line.trim()).length > 1;
}

/**
 * Converts list items to text if a note would give them other numbers. Its lists always start at 1, so that
 * "24. December" would become "1. December". Each line of an item would also get its own number.
 */
export function keepListNumbers(page: Document): void {
  let next = 1;
  for (const list of page.querySelectorAll('ol')) {
    const isNested = Boolean(list.parentElement?.closest('ol, ul'));
    // In a note, bullets between two numbered lists don't interrupt the numbers.
    let above = nodeAbove(list);
    while (above?.nodeName === 'UL') above = nodeAbove(above);
    const first = above?.nodeName === 'OL' && !isNested ? next : 1;
    const items = [...list.children].filter(({ nodeName }) => nodeName === 'LI');
    const numbers = [...listNumbers(list, first).values()];
    if (!isNested) next = first + items.length;
    // Sub-items that become text would count as items of the list around them.
    const isSplit = !isNested && items.some(hasSeveralLines);
    if (numbers.every((number, place) => number === first + place) && !isSplit) continue;
    const lines = items.map((item, place) => {
      const line = page.createElement('div');
      line.append(...item.childNodes);
      addMarker(line, `${numbers[place]}. `);
      return line;
    });
    list.replaceWith(...lines);
  }
}

/**
 * Adds the first number to copied lists that continue another list below bullets. Other programs would begin with 1
 * again.
 */
export function writeListNumbers(html: string): string {
  if (!html.includes('</ul><ol>')) return html;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  let next = 1;
  for (const part of body.children) {
    if (part.nodeName === 'OL') {
      if (next > 1) part.setAttribute('start', String(next));
      next += part.children.length;
    } else if (part.nodeName !== 'UL') next = 1;
  }
  return body.innerHTML;
}

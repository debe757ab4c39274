const ENTITIES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'", nbsp: ' ' };

/** Converts HTML to plain text with one line for each paragraph, heading, list item or table row. */
export const htmlToText = (html: string): string =>
  html
    // A list within a list item begins right behind the words of this item.
    .replace(/(?<!^|<\/(?:p|h\d|[ou]l|pre|blockquote|table)>)<[ou]l\b/gi, '\n$&')
    .replace(/<\/td>(?=<td\b)/gi, ' | ')
    .replace(/<(?:br|\/p|\/h\d|\/li|\/div|\/blockquote|\/tr|\/pre)[^>]*>/gi, '\n')
    .replace(/<[^>]*>/g, '')
    .replace(/&(amp|lt|gt|quot|#39|nbsp);/g, (_, name: string) => ENTITIES[name] ?? '')
    .trim();

/** Converts a note to plain text in which list items have marks as in Markdown, for example "1." or "- [x]". */
export function noteToText(html: string): string {
  /** Number of the last item in each open list. NaN in lists without numbers. */
  const lists: number[] = [];
  const addMark = (tag: string, end?: string, kind?: string): string => {
    if (end) lists.pop();
    else if (kind) lists.push(kind === 'o' ? 0 : Number.NaN);
    if (kind) return tag;
    const number = (lists.pop() ?? Number.NaN) + 1;
    lists.push(number);
    const box = /data-list="(un)?checked"/.exec(tag);
    const mark = box ? `- [${box[1] ? ' ' : 'x'}]` : number > 0 ? `${number}.` : '-';
    return `${tag}${'  '.repeat(lists.length - 1)}${mark} `;
  };
  // The end of the last sub-item is removed, because the end of the item around it already starts a new line.
  return htmlToText(
    html.replace(/<(\/?)([ou])l\b[^>]*>|<li\b[^>]*>/g, addMark).replace(/<\/li>(?=<\/[ou]l><\/li>)/g, ''),
  );
}

export const textToHtml = (text: string): string =>
  text
    .split('\n')
    .map((line) => `<p>${line.replace(/&/g, '&amp;').replace(/</g, '&lt;') || '<br>'}</p>`)
    .join('');

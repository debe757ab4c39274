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

export const textToHtml = (text: string): string =>
  text
    .split('\n')
    .map((line) => `<p>${line.replace(/&/g, '&amp;').replace(/</g, '&lt;') || '<br>'}</p>`)
    .join('');

const basicEntities: Record<string, string> = { '&lt;': '<', '&gt;': '>', '&#39;': "'", '&quot;': '"', '&amp;': '&' };

/** One pass: a character that comes out of it starts no new entity. */
export function decodeBasicEntities(text: unknown): string {
  if (typeof text !== 'string') return '';
  return text.replace(/&(?:lt|gt|#39|quot|amp);/g, (entity) => basicEntities[entity] as string);
}

/** In this order: the ampersand comes last, so that a doubly encoded text loses one layer more. */
const sanitized: ReadonlyArray<readonly [RegExp, string]> = [
  [/&lt;/g, '<'],
  [/&gt;/g, '>'],
  [/&#39;/g, "'"],
  [/&#039;/g, "'"],
  [/&#34;/g, '"'],
  [/&#47;/g, '/'],
  [/&#92;/g, '\\'],
  [/&rsquo;/g, '’'],
  [/&quot;/g, '"'],
  [/&amp;/g, '&'],
];

/** Names and texts as the server stores them, as people wrote them. */
export function desanitize(value: string): string;
export function desanitize<Value>(value: Value): Value;
export function desanitize(value: unknown): unknown {
  if (typeof value !== 'string' || !value.includes('&')) return value;
  return sanitized.reduce<string>((text, [entity, character]) => text.replace(entity, character), value);
}

/** A text that was typed, as the server gives it back: messages of this page are kept in the same form. */
export const toStoredText = (typed: string): string =>
  typed.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;');

/** The same for a text that may be in either form: only one as it was typed has bare angle brackets. */
export const asStoredText = (text: string): string => (/[<>]/.test(text) ? toStoredText(text) : text);

export function htmlToPlainText<Value extends string | null | undefined>(markup: Value): Value {
  if (!markup) return markup;
  return markup
    .replace(/<br>/g, '\n')
    .replace(/<[^>]*>/g, '')
    .replace(/&nbsp;/g, ' ') as Value;
}

export function base64Utf8(text: string): string {
  return btoa(Array.from(new TextEncoder().encode(text), (byte) => String.fromCharCode(byte)).join(''));
}

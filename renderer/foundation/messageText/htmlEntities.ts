const signs: Record<string, string> = {
  '&lt;': '<',
  '&gt;': '>',
  '&#39;': "'",
  '&quot;': '"',
  '&amp;': '&',
  '&nbsp;': ' ',
  '&#039;': "'",
  '&#34;': '"',
  '&#47;': '/',
  '&#92;': '\\',
  '&rsquo;': '’',
};

/** Decodes in a single pass, so that `&amp;lt;` becomes `&lt;` and not `<`. */
const decode = (text: string, entities: RegExp) => text.replace(entities, (entity) => signs[entity] as string);

export const decodeBasicEntities = (text: unknown): string =>
  typeof text === 'string' ? decode(text, /&(?:lt|gt|#39|quot|amp);/g) : '';

/** Decodes the entities that the note editor writes. */
export const decodeNoteEntities = (text: string): string => decode(text, /&(?:lt|gt|#39|quot|amp|nbsp);/g);

/** Decodes the HTML entities in a name or text from the server. */
export function desanitize(value: string): string;
export function desanitize<Value>(value: Value): Value;
export function desanitize(value: unknown): unknown {
  if (typeof value !== 'string' || !value.includes('&')) return value;
  return decode(value, /&(?:lt|gt|#0?39|#34|#47|#92|rsquo|quot|amp);/g);
}

/** Escapes a typed text as the server does, so that new messages have the same form as received ones. */
export const toStoredText = (typed: string): string =>
  typed.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;');

export function htmlToPlainText<Value extends string | null | undefined>(markup: Value): Value {
  if (!markup) return markup;
  return markup
    .replace(/<br>/g, '\n')
    .replace(/<[^<>]*>/g, '')
    .replace(/&nbsp;/g, ' ') as Value;
}

export function base64Utf8(text: string): string {
  return btoa(Array.from(new TextEncoder().encode(text), (byte) => String.fromCharCode(byte)).join(''));
}

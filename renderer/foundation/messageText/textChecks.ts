import { collapseSpaces } from '../../../common/collapseSpaces';
import { detectItems } from './detectItems';
import { desanitize } from './htmlEntities';

/** True when a text contains words to translate, apart from links, names and the like. */
export function hasLetters(text: unknown): boolean {
  if (typeof text !== 'string') return false;
  let words = '';
  let end = 0;
  for (const item of detectItems(text)) {
    if (item.kind === 'datetime') continue;
    words += `${text.slice(end, item.start)} `;
    end = item.end;
  }
  return /\p{L}/u.test((words + text.slice(end)).replace(/&(?:[a-z][a-z\d]*|#\d+|#x[\da-f]+);/gi, ' '));
}

const normalised = (text: unknown): string => (typeof text === 'string' ? collapseSpaces(desanitize(text)) : '');

/**
 * True when a translation is the same as the original. If there was nothing to translate, the server returns the
 * original text, but escaped and with other spaces.
 */
export function sameTextIgnoringEntities(text: unknown, other: unknown): boolean {
  const given = normalised(text);
  return given !== '' && given === normalised(other);
}

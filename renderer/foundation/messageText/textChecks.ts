import { collapseSpaces } from '../../../common/collapseSpaces';
import { detectItems } from './detectItems';
import { desanitize } from './htmlEntities';

/** Whether there is anything to translate once links, names and the like are taken out. */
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

/** The server gives a text back escaped, and with other blanks, when there was nothing to translate. */
export function sameTextIgnoringEntities(text: unknown, other: unknown): boolean {
  const given = normalised(text);
  return given !== '' && given === normalised(other);
}

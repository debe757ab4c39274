import { fillPlaceholders, type PlaceholderValues } from '../../../common/fillPlaceholders';
import { translator } from './translator';

export function translateFormat(key: string, values: PlaceholderValues): string {
  return fillPlaceholders(translator.__(key), values);
}

/**
 * Returns a label with a colon, as it is written in the page's language. For example, French has a space before the
 * colon.
 */
export function translateLabel(key: string): string {
  return translateFormat('label_colon', { label: translator.__(key) });
}

/** Splits a translated text at a placeholder, so that an element can be shown in its place. */
export function splitTranslation(key: string, name: string): { before: string; after: string } {
  const placeholder = `{{${name}}}`;
  const [before = '', ...rest] = translator.__(key).split(placeholder);
  return { before: rest.length > 0 ? before : `${before} `, after: rest.join(placeholder) };
}

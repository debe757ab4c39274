import { fillPlaceholders, type PlaceholderValues } from '../../../common/fillPlaceholders';
import { translator } from './translator';

export function translateFormat(key: string, values: PlaceholderValues): string {
  return fillPlaceholders(translator.__(key), values);
}

/** A label with its colon, which each language places its own way. */
export function translateLabel(key: string): string {
  return translateFormat('label_colon', { label: translator.__(key) });
}

/** The text around a placeholder, for callers that put a styled element in its place. */
export function splitTranslation(key: string, name: string): { before: string; after: string } {
  const placeholder = `{{${name}}}`;
  const text = translator.__(key);
  const at = text.indexOf(placeholder);
  if (at < 0) return { before: `${text} `, after: '' };
  return { before: text.slice(0, at), after: text.slice(at + placeholder.length) };
}

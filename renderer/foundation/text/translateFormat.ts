import { fillPlaceholders, type PlaceholderValues } from '../../../common/fillPlaceholders';
import { translator } from './translator';

export function translateFormat(key: string, values: PlaceholderValues): string {
  return fillPlaceholders(translator.__(key), values);
}

/** Returns a label with a colon, in the form that the language needs. */
export function translateLabel(key: string): string {
  return translateFormat('label_colon', { label: translator.__(key) });
}

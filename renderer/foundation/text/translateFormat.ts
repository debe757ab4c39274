import { fillPlaceholders, type PlaceholderValues } from '../../../common/fillPlaceholders';
import { translator } from './translator';

export function translateFormat(key: string, values: PlaceholderValues): string {
  return fillPlaceholders(translator.__(key), values);
}

/** A label with its colon, which each language places its own way. */
export function translateLabel(key: string): string {
  return translateFormat('label_colon', { label: translator.__(key) });
}

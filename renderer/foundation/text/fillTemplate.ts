import { translator } from './translator';

/**
 * Fills the `{{name}}` placeholders of a translated text. Unlike `translateFormat`, it writes null and undefined as
 * words.
 */
export function fillTemplate(key: string, values: Record<string, unknown>): string {
  return translator
    .__(key)
    .replace(/\{\{(\w+)\}\}/g, (placeholder, name) =>
      Object.hasOwn(values, name) ? String(values[name]) : placeholder,
    );
}

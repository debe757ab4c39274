import { translator } from './translator';

/**
 * Fills the `{{name}}` placeholders of a translated text. Null appears as "null", while `translateFormat` writes
 * nothing for it.
 */
export function fillTemplate(key: string, values: Record<string, unknown>): string {
  return translator
    .__(key)
    .replace(/\{\{(\w+)\}\}/g, (placeholder, name) =>
      Object.hasOwn(values, name) ? String(values[name]) : placeholder,
    );
}

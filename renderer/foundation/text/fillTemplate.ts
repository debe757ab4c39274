import { translator } from './translator';

/** Fills `{{name}}` placeholders of a text; unlike `translateFormat`, an empty value is written as it is called. */
export function fillTemplate(key: string, values: Record<string, unknown>): string {
  return translator
    .__(key)
    .replace(/\{\{(\w+)\}\}/g, (placeholder, name) =>
      Object.hasOwn(values, name) ? String(values[name]) : placeholder,
    );
}

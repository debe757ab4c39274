import { translator } from '../foundation/text/translator';

/** Translates a text and replaces its placeholders, such as `$company`. */
export function fillSigns(key: string, values: Record<string, string | number>): string {
  return Object.entries(values).reduce(
    (text, [name, value]) => text.replace(`$${name}`, () => String(value)),
    translator.__(key),
  );
}

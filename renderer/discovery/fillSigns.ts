import { translator } from '../foundation/text/translator';

/** The sign-in texts mark what is filled in with a dollar sign. */
export function fillSigns(key: string, values: Record<string, string | number>): string {
  return Object.entries(values).reduce(
    (text, [name, value]) => text.replace(`$${name}`, () => String(value)),
    translator.__(key),
  );
}

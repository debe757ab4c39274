export type PlaceholderValues = Record<string, string | number | null | undefined>;

/**
 * Replaces each `{{name}}` by its value. A null value becomes an empty text. Placeholders without a value stay
 * unchanged.
 */
export function fillPlaceholders(text: string, values: PlaceholderValues): string {
  return text.replace(/\{\{(\w+)\}\}/g, (placeholder, name: string) =>
    Object.hasOwn(values, name) ? String(values[name] ?? '') : placeholder,
  );
}

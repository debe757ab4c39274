export type PlaceholderValues = Record<string, string | number | null | undefined>;

/**
 * Replaces each `{{name}}` by its value, or by an empty text if the value is null or undefined. Placeholders that
 * `values` doesn't contain stay unchanged.
 */
export function fillPlaceholders(text: string, values: PlaceholderValues): string {
  return text.replace(/\{\{(\w+)\}\}/g, (placeholder, name: string) =>
    Object.hasOwn(values, name) ? String(values[name] ?? '') : placeholder,
  );
}

export type PlaceholderValues = Record<string, string | number | null | undefined>;

/** Fills every `{{name}}` that `values` names; one without a value becomes empty, one that is not named stays. */
export function fillPlaceholders(text: string, values: PlaceholderValues): string {
  return text.replace(/\{\{(\w+)\}\}/g, (placeholder, name: string) =>
    Object.hasOwn(values, name) ? String(values[name] ?? '') : placeholder,
  );
}

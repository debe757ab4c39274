export type PlaceholderValues = Record<string, string | number | null | undefined>;

export function fillPlaceholders(text: string, _values: PlaceholderValues): string {
  return text;
}

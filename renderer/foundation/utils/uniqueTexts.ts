/**
 * Keeps each non-empty string once, in order of first appearance.
 */
export function uniqueTexts(...values: unknown[]): string[] {
  return [...new Set(values.filter((value): value is string => typeof value === 'string' && value !== ''))];
}

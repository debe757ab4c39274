/** Returns an empty string for null and undefined. */
export const asText = (value: unknown): string => String(value ?? '');

export const finiteOrZero = (value: unknown): number => (Number.isFinite(value) ? (value as number) : 0);

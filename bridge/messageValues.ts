/** Returns an empty string for null and undefined. */
export const asText = (value: unknown): string => String(value ?? '');

export const finiteOrZero = (value: unknown): number => (Number.isFinite(value) ? (value as number) : 0);

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

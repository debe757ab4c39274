const UNITS: Record<string, number> = { m: 60_000, h: 3_600_000, d: 86_400_000 };

/** Converts a text such as "3d 2h" to milliseconds. */
export function duration(text: string): number {
  const parts = text.split(' ').map((part) => Number.parseFloat(part) * (UNITS[part.at(-1) ?? ''] ?? Number.NaN));
  const total = parts.reduce((sum, part) => sum + part, 0);
  if (Number.isNaN(total)) throw new Error(`The seed has no such time: ${text}`);
  return total;
}

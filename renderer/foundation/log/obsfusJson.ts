const LONGEST_SHOWN = 9;

/** True for numbers and texts of digits. They may be logged, because they are usually counts, IDs or flags. */
const isNumeric = (value: unknown) => !Number.isNaN(Number(value));

function maskedValue(value: unknown): unknown {
  if (value === null || value === undefined || typeof value === 'symbol') return value;
  if (Array.isArray(value)) return isNumeric(value) ? value : `[${value.length}]`;
  if (typeof value === 'object') return obsfusJson(value as Record<string, unknown>);
  return isNumeric(value) || String(value).length <= LONGEST_SHOWN ? value : '******';
}

/** Returns a copy of a server payload for the log, with all longer texts masked. */
export function obsfusJson(record: Record<string, unknown>): Record<string, unknown> {
  const masked: Record<string, unknown> = {};
  try {
    for (const [member, value] of Object.entries(record)) masked[member] = maskedValue(value);
  } catch (failure) {
    console.error('[obsfusJson]', (failure as Error)?.stack);
  }
  return masked;
}

const LONGEST_SHOWN = 9;

/** What converts to a number is harmless in a log: counts, ids, flags. */
const isNumeric = (value: unknown) => !Number.isNaN(Number(value));

function maskedValue(value: unknown): unknown {
  if (value === null || value === undefined || typeof value === 'symbol') return value;
  if (Array.isArray(value)) return isNumeric(value) ? value : `[${value.length}]`;
  if (typeof value === 'object') return obsfusJson(value as Record<string, unknown>);
  return isNumeric(value) || String(value).length <= LONGEST_SHOWN ? value : '******';
}

/** A copy of a server payload that may be logged: its shape stays, its texts don't. */
export function obsfusJson(record: Record<string, unknown>): Record<string, unknown> {
  const masked: Record<string, unknown> = {};
  try {
    for (const [member, value] of Object.entries(record)) masked[member] = maskedValue(value);
  } catch (failure) {
    console.error('[obsfusJson]', (failure as Error)?.stack);
  }
  return masked;
}

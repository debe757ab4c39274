/** Identifies a change. If the server receives the same change twice, it executes only the first. */
export const newIdempotencyKey = (): string =>
  globalThis.crypto?.randomUUID?.() ?? `idem-${Date.now()}-${Math.round(Math.random() * 1e9)}`;

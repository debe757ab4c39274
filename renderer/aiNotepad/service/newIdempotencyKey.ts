/** Marks one write: when it reaches the server twice, the second has no effect of its own. */
export const newIdempotencyKey = (): string =>
  globalThis.crypto?.randomUUID?.() ?? `idem-${Date.now()}-${Math.round(Math.random() * 1e9)}`;

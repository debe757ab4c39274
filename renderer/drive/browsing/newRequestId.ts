/** Tells one reading of a kind from the next: only the latest counts. */
export const newRequestId = (): string => `${Date.now()}-${Math.random()}`;

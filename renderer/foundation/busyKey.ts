/** Names an operation that runs on one row, so that a second click on it does nothing. */
export const busyKey = (kind: string, id: string | number): string => `${kind}:${id}`;

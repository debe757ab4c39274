/** Identifies an action that is running on one row, so that a second click can be ignored. */
export const busyKey = (kind: string, id: string | number): string => `${kind}:${id}`;

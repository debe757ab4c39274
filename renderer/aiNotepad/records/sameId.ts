import type { Id } from '../../server/endpoints/pathParts';

type MaybeId = Id | null | undefined;

/** Compares two IDs. One can be a number and the other a string. */
export const sameId = (one: MaybeId, other: MaybeId): boolean =>
  one === other || String(one ?? '') === String(other ?? '');

import type { Id } from '../../server/endpoints/pathParts';

type MaybeId = Id | null | undefined;

/** IDs can be numbers or strings. */
export const sameId = (one: MaybeId, other: MaybeId): boolean =>
  one === other || String(one ?? '') === String(other ?? '');

import type { Id } from '../../server/endpoints/pathParts';

type MaybeId = Id | null | undefined;

/** Ids come as numbers and as texts. */
export const sameId = (one: MaybeId, other: MaybeId): boolean =>
  one === other || String(one ?? '') === String(other ?? '');

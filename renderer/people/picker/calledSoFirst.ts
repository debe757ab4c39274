import { nameRank } from '../../foundation/searching/nameRank';

const FOUND_BY_OTHER_WORDS = 3;

/**
 * People or conversations that a text fits, in the order in which their names do, and else as they came: Enter takes whoever
 * stands first.
 */
export function calledSoFirst<Found extends { name?: string }>(found: readonly Found[], typed: string): Found[] {
  const text = typed.trim().toLowerCase();
  const ranked = found.map((each) => ({ each, rank: nameRank(each.name ?? '', text) ?? FOUND_BY_OTHER_WORDS }));
  return ranked.sort((one, other) => one.rank - other.rank).map(({ each }) => each);
}

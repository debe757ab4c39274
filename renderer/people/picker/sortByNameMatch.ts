import { nameRank } from '../../foundation/searching/nameRank';

const FOUND_BY_OTHER_WORDS = 3;

/**
 * Sorts search results by how well the name matches the text, because Enter picks the first one. Equally good results
 * keep the order of the server.
 */
export function sortByNameMatch<Found extends { name?: string }>(found: readonly Found[], typed: string): Found[] {
  const text = typed.trim();
  const ranked = found.map((each) => ({ each, rank: nameRank(each.name ?? '', text) ?? FOUND_BY_OTHER_WORDS }));
  return ranked.sort((one, other) => one.rank - other.rank).map(({ each }) => each);
}

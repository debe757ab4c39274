import { matchRank } from '../../foundation/searching/nameRank';

/**
 * Sorts search results by how well the name matches the text, because Enter picks the first one. Equally good results
 * keep the order of the server.
 */
export function sortByNameMatch<Found extends { name?: string; email?: string | null }>(
  found: readonly Found[],
  typed: string,
): Found[] {
  const text = typed.trim();
  const ranked = found.map((each) => ({ each, rank: matchRank(each, text) }));
  return ranked.sort((one, other) => one.rank - other.rank).map(({ each }) => each);
}

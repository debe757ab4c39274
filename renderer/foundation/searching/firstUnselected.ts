import { nameRank } from './nameRank';

/** The rank of results that were found by something other than their name, such as an email address. */
const FOUND_BY_OTHER_WORDS = 3;

/**
 * Returns the search result that Enter selects: the first one that isn't selected yet. Undefined if a selected one
 * matches the text better. Otherwise, "lena" typed twice would add Lena and Elena.
 */
export function firstUnselected<Result extends { name?: string }>(
  results: readonly Result[],
  text: string,
  isSelected: (result: Result) => boolean,
): Result | undefined {
  const rank = ({ name = '' }: Result) => nameRank(name, text.trim()) ?? FOUND_BY_OTHER_WORDS;
  const next = results.find((result) => !isSelected(result));
  return next && results.some((result) => isSelected(result) && rank(result) < rank(next)) ? undefined : next;
}

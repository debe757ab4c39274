import { matchRank } from './nameRank';

/**
 * Returns the search result that Enter selects: the first one that isn't selected yet. Undefined if a selected one
 * matches the text better. Otherwise, "lena" typed twice would add Lena and Elena.
 */
export function firstUnselected<Result extends { name?: string; email?: string | null }>(
  results: readonly Result[],
  text: string,
  isSelected: (result: Result) => boolean,
): Result | undefined {
  const rank = (result: Result) => matchRank(result, text.trim());
  const next = results.find((result) => !isSelected(result));
  return next && results.some((result) => isSelected(result) && rank(result) < rank(next)) ? undefined : next;
}

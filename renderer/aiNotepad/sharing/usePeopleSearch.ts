import { log } from '../../foundation/log/log';
import { useTypedSearch } from '../../foundation/searching/useTypedSearch';
import { sortByNameMatch } from '../../people/picker/sortByNameMatch';
import type { ShareCandidate } from '../records/sharingRecords';

const SEARCH_AFTER_MS = 250;

/** Null while the search is running, and when nothing has been typed. */
export type FoundPeople = readonly ShareCandidate[] | 'failed' | null;

/** Searches for people while the user types a name, and leaves out those in `excluded`. */
export function usePeopleSearch(
  search: (query: string) => Promise<readonly ShareCandidate[]>,
  excluded: () => ReadonlyArray<string | number> = () => [],
) {
  const find = async (text: string): Promise<FoundPeople> => {
    try {
      const people = await search(text);
      const there = new Set(excluded().map(String));
      const others = people.filter(({ user_id }) => !there.has(String(user_id)));
      return sortByNameMatch(others, text);
    } catch (failure) {
      log.error('[aiNotepad/searchPeople]', failure);
      return 'failed';
    }
  };
  const typed = useTypedSearch<FoundPeople>({ waitMs: SEARCH_AFTER_MS, search: find, none: null });
  return { query: typed.query, results: typed.isSearching ? null : typed.found, setQuery: typed.setQuery };
}

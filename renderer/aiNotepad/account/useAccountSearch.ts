import { useStore } from 'react-redux';
import { log } from '../../foundation/log/log';
import { useTypedSearch } from '../../foundation/searching/useTypedSearch';
import type { RootState } from '../../foundation/store/store';
import { requireResponse } from '../../server/requireResponse';
import type { LinkableAccount } from '../records/accountRecords';
import { aiNotepadService } from '../service/aiNotepadService';

const SEARCH_AFTER_MS = 300;

interface Found {
  /** Null while the search field is empty, and until the first search has finished. */
  found: readonly LinkableAccount[] | null;
  hasFailed: boolean;
}

const nothing: Found = { found: null, hasFailed: false };

/**
 * Searches customer accounts while the user types. Returns the `known` accounts before the first search, and when the
 * search field is empty.
 */
export function useAccountSearch(known: readonly LinkableAccount[], tag: string) {
  const { getState } = useStore<RootState>();
  const search = async (text: string): Promise<Found> => {
    try {
      const found = requireResponse(
        await aiNotepadService.listLinkableAccounts(getState().auth.sessionId, text.trim()),
      );
      return { found, hasFailed: false };
    } catch (failure) {
      log.error(tag, failure);
      return { found: [], hasFailed: true };
    }
  };
  const typed = useTypedSearch({ waitMs: SEARCH_AFTER_MS, search, none: nothing });
  const { found, hasFailed } = typed.found;
  return {
    hasFailed: hasFailed && !typed.isSearching,
    isSearching: typed.isSearching,
    query: typed.query,
    setQuery: typed.setQuery,
    accounts: found ?? known,
  };
}

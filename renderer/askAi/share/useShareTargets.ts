/*
 * Supplies the share dialog with rooms that match the typed text. `useTypedSearch` decides when to
 * search and holds the result, while `search` asks the server and converts the rooms.
 */
import { useStore } from 'react-redux';
import { toForwardTarget } from '../../conversation/forward/forwardMessage';
import type { ForwardTarget } from '../../conversation/forward/forwardState';
import { useTypedSearch } from '../../foundation/searching/useTypedSearch';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { eachOf } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { requireResponse } from '../../server/requireResponse';

const SEARCH_AFTER_MS = 250;
const ROOMS_A_SEARCH = 10;

interface Found {
  targets: ForwardTarget[];
  error: string | null;
}

/** Searches for rooms in which an answer can be shared. `found` is null during a search and without a search text. */
export function useShareTargets() {
  // The session id is read from the store when a search runs, so the component doesn't render
  // again for store changes.
  const { getState } = useStore<RootState>();
  const search = async (text: string): Promise<Found> => {
    // A failed search, including a missing response, becomes a result with an error text and no
    // rooms. The dialog can then show it like any other result.
    try {
      const options = { q: text.trim(), perPage: ROOMS_A_SEARCH, includeNoteToSelf: true };
      const { rooms } = requireResponse(await chatService.listRooms(getState().auth.sessionId, options));
      return { targets: eachOf(rooms, toForwardTarget), error: null };
    } catch {
      return { targets: [], error: translator.__('ask_ai_share_search_failed') };
    }
  };
  const typed = useTypedSearch<Found | null>({ waitMs: SEARCH_AFTER_MS, search, none: null });
  // `found` has to come after the spread to replace the value from `typed`. Otherwise, rooms for
  // the previous text could still be clicked during a search.
  return { ...typed, found: typed.isSearching ? null : typed.found };
}

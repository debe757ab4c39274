import { useEffect, useState } from 'react';
import { useStore } from 'react-redux';
import { toForwardTarget } from '../../conversation/forward/forwardMessage';
import type { ForwardTarget } from '../../conversation/forward/forwardState';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { answered } from '../../server/answered';
import { eachOf } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';

const SEARCH_AFTER_MS = 250;
const ROOMS_A_SEARCH = 10;

interface Found {
  targets: ForwardTarget[];
  error: string | null;
}

/** The rooms that a search finds. Null while it is under way, and without one. */
export function useShareTargets(searchText: string) {
  const { getState } = useStore<RootState>();
  const query = searchText.trim();
  const [found, setFound] = useState<Found | null>(null);
  const [attempt, setAttempt] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt asks the same anew
  useEffect(() => {
    setFound(null);
    if (!query) return;
    let isCurrent = true;
    const search = async (): Promise<Found> => {
      try {
        const options = { q: query, perPage: ROOMS_A_SEARCH, includeNoteToSelf: true };
        const { rooms } = answered(await chatService.listRooms(getState().auth.sessionId, options));
        return { targets: eachOf(rooms, toForwardTarget), error: null };
      } catch {
        return { targets: [], error: translator.__('ask_ai_share_search_failed') };
      }
    };
    const timer = setTimeout(() => {
      void search().then((answer) => isCurrent && setFound(answer));
    }, SEARCH_AFTER_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [getState, query, attempt]);
  return { found, isSearching: query !== '' && found === null, retry: () => setAttempt(attempt + 1) };
}

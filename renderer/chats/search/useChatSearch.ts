import { useCallback, useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { useDispatch, useSelector } from 'react-redux';
import { moveRows } from '../../foundation/inputGuard/movedRows';
import { log } from '../../foundation/log/log';
import { useTypingPause } from '../../foundation/searching/useTypingPause';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { ChatSearchResultPayload } from '../../server/apiSchemas/messages';
import type { UserSearchResultPayload } from '../../server/apiSchemas/rooms';
import { chatService } from '../../server/chatService/chatService';
import { searchChatsAsync } from './searchChatsAsync';

const TAG = '[ChatNav/searchPanel]';
const PAUSE_MS = 300;
/**
 * Minimum length of a text that is searched for in messages and people's names. Shorter texts match nearly all of them.
 */
const SHORTEST_WORD = 2;
const ROWS_AT_ONCE = 5;

type Status = 'idle' | 'loading' | 'done' | 'error';

interface Found {
  /**
   * Identifies the search by its text, its room and the number of the attempt. Results of other searches are dropped.
   */
  search: string;
  conversations: Status;
  people: Status;
  peopleHits: readonly UserSearchResultPayload[];
  messages: Status;
  /** The found messages of all pages that were loaded so far. */
  messageHits: readonly ChatSearchResultPayload[];
  hasMore: boolean;
  page: number;
  isReadingOn: boolean;
  shownCount: number;
}

interface Wanted {
  query: string;
  scopeRoomId: number | null;
  sessionId: string | null | undefined;
}

/** Returns the state at the start of a search. Each kind of result that will be requested is already `loading`. */
function startOf(search: string, { query, scopeRoomId, sessionId }: Wanted): Found {
  const isEverywhere = scopeRoomId === null;
  const isLongEnough = Boolean(sessionId) && query.length >= SHORTEST_WORD;
  const statusOf = (isAsked: boolean): Status => (isAsked ? 'loading' : 'idle');
  return {
    search,
    conversations: statusOf(isEverywhere && query !== ''),
    people: statusOf(isEverywhere && isLongEnough),
    peopleHits: [],
    messages: statusOf(isLongEnough),
    messageHits: [],
    hasMore: false,
    page: 1,
    isReadingOn: false,
    shownCount: ROWS_AT_ONCE,
  };
}

type Change = (before: Found) => Partial<Found>;

/**
 * Removes duplicates. If a message arrives between two requests, the next page begins with results of the previous
 * page.
 */
function withoutRepeats(hits: readonly ChatSearchResultPayload[]): ChatSearchResultPayload[] {
  return [...new Map(hits.map((hit) => [[hit.kind, hit.room_id, hit.id].join(), hit])).values()];
}

/**
 * Searches for conversations, people and messages when the user stops typing. Ignores responses to an earlier search
 * text.
 */
export function useChatSearch(query: string, scopeRoomId: number | null) {
  const dispatch = useDispatch<AppDispatch>();
  const sessionId = useSelector((state: RootState) => state.auth.sessionId);
  const [attempt, setAttempt] = useState(0);
  const atPause = useTypingPause(PAUSE_MS);
  const [latest, setLatest] = useState<Found | null>(null);
  const search = JSON.stringify([query, scopeRoomId, sessionId, attempt]);
  const found = latest?.search === search ? latest : startOf(search, { query, scopeRoomId, sessionId });

  const change = useCallback(
    (changes: Change) => setLatest((now) => (now?.search === search ? { ...now, ...changes(now) } : now)),
    [search],
  );
  /** Shows new results. If they push away a row that the user is just clicking, `moveRows` still opens that row. */
  const showFound = useCallback((changes: Change) => moveRows(() => flushSync(() => change(changes))), [change]);
  const readMessages = useCallback(
    async (page: number, signal?: AbortSignal) => {
      const response = await chatService.searchMessages(sessionId, { q: query, page, roomId: scopeRoomId }, signal);
      if (!response) throw new Error('no answer');
      return ({ messageHits }: Found) => ({
        messages: 'done' as const,
        messageHits: withoutRepeats([...messageHits, ...(response.results ?? [])]),
        hasMore: response.has_more === true,
        page,
      });
    },
    [sessionId, query, scopeRoomId],
  );

  useEffect(() => {
    const asked = startOf(search, { query, scopeRoomId, sessionId });
    setLatest(asked);
    const findChats = async (signal: AbortSignal) => {
      const includePeople = asked.people === 'loading';
      const result = await dispatch(searchChatsAsync(query, { includePeople, signal }));
      if (signal.aborted) return;
      const { people } = result ?? {};
      if (result && includePeople && !people) log.warn(TAG, 'people rows missing from conversations response');
      const peopleStatus = people ? 'done' : 'error';
      showFound(() => ({
        conversations: result ? 'done' : 'error',
        people: includePeople ? peopleStatus : 'idle',
        peopleHits: people ?? [],
      }));
    };
    const findMessages = async (signal: AbortSignal) => {
      try {
        showFound(await readMessages(1, signal));
      } catch (failure) {
        if (signal.aborted) return;
        log.error(TAG, 'message search failed', failure);
        change(() => ({ messages: 'error' }));
      }
    };
    atPause((signal) => {
      if (asked.conversations === 'loading') void findChats(signal);
      if (asked.messages === 'loading') void findMessages(signal);
    });
  }, [atPause, dispatch, search, query, scopeRoomId, sessionId, change, showFound, readMessages]);

  const showMore = async () => {
    const shownCount = found.shownCount + ROWS_AT_ONCE;
    if (shownCount <= found.messageHits.length || !found.hasMore) {
      change(() => ({ shownCount }));
      return;
    }
    if (found.isReadingOn) return;
    change(() => ({ isReadingOn: true }));
    try {
      change(await readMessages(found.page + 1));
      change(() => ({ shownCount }));
    } catch (failure) {
      // After an error, the button for more results stays visible, so that the user can try again.
      log.error(TAG, 'message search next page failed', failure);
    }
    change(() => ({ isReadingOn: false }));
  };

  return { ...found, showMore, retry: () => setAttempt((before) => before + 1) };
}

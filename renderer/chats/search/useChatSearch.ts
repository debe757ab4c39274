import { useCallback, useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { useDispatch, useSelector } from 'react-redux';
import { log } from '../../foundation/log/log';
import { moveRows } from '../../foundation/meantInput/movedRows';
import { useTypingPause } from '../../foundation/searching/useTypingPause';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { ChatSearchResultPayload } from '../../server/apiSchemas/messages';
import type { UserSearchResultPayload } from '../../server/apiSchemas/rooms';
import { chatService } from '../../server/chatService/chatService';
import { searchChatsAsync } from './searchChatsAsync';

const TAG = '[ChatNav/searchPanel]';
const PAUSE_MS = 300;
/** Shorter texts are found in nearly every message and name. */
const SHORTEST_WORD = 2;
const ROWS_AT_ONCE = 5;

type Status = 'idle' | 'loading' | 'done' | 'error';

interface Found {
  /** What was searched for. */
  search: string;
  conversations: Status;
  people: Status;
  peopleHits: readonly UserSearchResultPayload[];
  messages: Status;
  /** Of all pages read so far. */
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

/** The state in which a search starts: it says what is asked for. */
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

/** New messages move the pages: the next one may begin with what the last one ended with. */
function withoutRepeats(hits: readonly ChatSearchResultPayload[]): ChatSearchResultPayload[] {
  return [...new Map(hits.map((hit) => [[hit.kind, hit.room_id, hit.id].join(), hit])).values()];
}

/**
 * Searches for conversations, people and messages once the typing pauses. What it gives belongs to the present text alone:
 * with the next letter everything starts over, and answers for the text before are dropped.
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
  /** What is found pushes other rows down. */
  const showFound = useCallback((changes: Change) => moveRows(() => flushSync(() => change(changes))), [change]);
  const readMessages = useCallback(
    async (page: number, signal?: AbortSignal) => {
      const answer = await chatService.searchMessages(sessionId, { q: query, page, roomId: scopeRoomId }, signal);
      if (!answer) throw new Error('no answer');
      return ({ messageHits }: Found) => ({
        messages: 'done' as const,
        messageHits: withoutRepeats([...messageHits, ...(answer.results ?? [])]),
        hasMore: answer.has_more === true,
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
      const answer = await dispatch(searchChatsAsync(query, { includePeople, signal }));
      if (signal.aborted) return;
      const { people } = answer ?? {};
      if (answer && includePeople && !people) log.warn(TAG, 'people rows missing from conversations response');
      const peopleStatus = people ? 'done' : 'error';
      showFound(() => ({
        conversations: answer ? 'done' : 'error',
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
      // The button stays, to try it again.
      log.error(TAG, 'message search next page failed', failure);
    }
    change(() => ({ isReadingOn: false }));
  };

  return { ...found, showMore, retry: () => setAttempt((before) => before + 1) };
}

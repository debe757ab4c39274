/*
 * Keeps the list of conversations and the state of the search through them. The list is replaced
 * as a whole or changed one thread at a time, and only the single change sorts it. A search runs
 * in steps: changing the query resets it, starting it records a request id, and results and
 * matches are accepted only if they carry that id. Late responses to an older query are dropped
 * this way.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import { cutText } from '../../../../common/cutText';
import type { AskAiThread, AskAiThreadMatch } from '../../records/askAiRecords';
import type { AskAiState } from '../askAiState';

const MOST_QUERY_CHARS = 100;

/**
 * Times are compared as strings, so they need a format whose alphabetical order is also
 * chronological. A thread without any time gets '' and ends up last in its group.
 */
const sortTime = ({ lastMessageAt, updatedAt }: AskAiThread) => lastMessageAt ?? updatedAt ?? '';

function byPinAndTime(one: AskAiThread, other: AskAiThread): number {
  // Pinned threads come first, whatever their time. If only `other` is pinned, the result is 1 - 0
  // = 1, which puts `other` ahead. Threads that are equal here are ordered from newest to oldest.
  const pins = Number(other.pinned === true) - Number(one.pinned === true);
  if (pins !== 0) return pins;
  return sortTime(one) === sortTime(other) ? 0 : sortTime(one) < sortTime(other) ? 1 : -1;
}

const isSearch = ({ threadSearch }: AskAiState, requestId: string) => threadSearch.requestId === requestId;

export const threadReducers = {
  askAiThreadsLoading(state: AskAiState) {
    state.threadsStatus = 'loading';
  },
  askAiThreadsLoaded(state: AskAiState, { payload }: PayloadAction<AskAiThread[]>) {
    state.threads = payload;
    state.threadsStatus = 'loaded';
  },
  askAiThreadsFailed(state: AskAiState) {
    state.threadsStatus = 'error';
  },
  askAiThreadUpdated(state: AskAiState, { payload }: PayloadAction<AskAiThread>) {
    const known = state.threads.find(({ id }) => id === payload.id);
    // Merging keeps the fields that the payload lacks.
    if (known) Object.assign(known, payload);
    else state.threads.push(payload);
    state.threads.sort(byPinAndTime);
    // The search results are a separate list, so the change is applied there too. An existing
    // `match` stays unless the payload has its own. A thread that isn't among the results is not
    // added, and their order stays the same.
    const found = state.threadSearch.results.find(({ id }) => id === payload.id);
    if (found) Object.assign(found, payload);
    state.threadsRevision += 1;
    state.threadsStatus = 'loaded';
  },
  askAiThreadManagementAllowed(state: AskAiState, { payload }: PayloadAction<boolean>) {
    state.canManageThreads = payload;
  },

  askAiThreadSearchChanged(state: AskAiState, { payload }: PayloadAction<string>) {
    // Setting `requestId` to null also invalidates a search that is still running, since no
    // response can carry that id.
    state.threadSearch = { query: cutText(payload, MOST_QUERY_CHARS), results: [], status: 'idle', requestId: null };
  },
  askAiThreadSearchStarted(
    { threadSearch }: AskAiState,
    { payload }: PayloadAction<{ query: string; requestId: string }>,
  ) {
    // The query may have changed before the search started. The payload must contain the trimmed
    // query: 'lunch ' in the state matches 'lunch' here.
    if (threadSearch.query.trim() !== payload.query) return;
    threadSearch.status = 'loading';
    threadSearch.requestId = payload.requestId;
  },
  askAiThreadSearchLoaded(
    state: AskAiState,
    { payload }: PayloadAction<{ requestId: string; threads: AskAiThread[] }>,
  ) {
    if (!isSearch(state, payload.requestId)) return;
    state.threadSearch.results = payload.threads;
    state.threadSearch.status = 'loaded';
  },
  askAiThreadSearchFailed(state: AskAiState, { payload }: PayloadAction<{ requestId: string }>) {
    if (isSearch(state, payload.requestId)) state.threadSearch.status = 'error';
  },
  askAiThreadMatchLoaded(
    state: AskAiState,
    { payload }: PayloadAction<{ requestId: string; threadId: string; match?: AskAiThreadMatch; failed?: boolean }>,
  ) {
    const found = state.threadSearch.results.find(({ id }) => id === payload.threadId);
    if (!found || !isSearch(state, payload.requestId)) return;
    if (payload.match) found.match = payload.match;
    // A thread without a match also becomes 'loaded', so a missing `match` with this status means
    // that nothing was returned for it.
    found.matchStatus = payload.failed ? 'error' : 'loaded';
  },
};

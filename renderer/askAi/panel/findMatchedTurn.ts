/*
 * Finds places in a conversation by reading its history from the server, either the passage that
 * matches a search or the index of a given message. The search returns its result and leaves the
 * store alone. The index lookup first tries the messages in the store and then reads page after
 * page, and it writes to the store only when it has found the message.
 */
import { selectSessionId } from '../../auth/authSelectors';
import type { AppThunk } from '../../foundation/store/store';
import { requireResponse } from '../../server/requireResponse';
import { HISTORY_PAGE_SIZE } from '../loaders/loadAskAiHistoryAsync';
import { matchSnippet } from '../loaders/matchSnippet';
import { whileTranscriptUnchanged } from '../loaders/whileTranscriptUnchanged';
import type { AskAiMessageRecord, AskAiThreadMatch } from '../records/askAiRecords';
import { sameAskAiMessage, toAskAiMessages } from '../records/toAskAiMessages';
import { getAskAiHistory } from '../service/conversations';
import { askAiActions } from '../state/askAiSlice';

/** Loads the part of a conversation that matches a search. */
export const loadSearchMatchAsync =
  (threadId: string, query: string): AppThunk<Promise<AskAiThreadMatch | undefined>> =>
  async (_dispatch, getState) => {
    const reading = getAskAiHistory(selectSessionId(getState()), threadId, { perPage: HISTORY_PAGE_SIZE, query });
    return matchSnippet(toAskAiMessages(requireResponse(await reading).messages), query);
  };

/**
 * Returns the index of a message in the conversation. Loads older pages until the message is found. Null if it doesn't
 * exist, or if the shown messages change meanwhile.
 */
export const findMatchedTurnAsync =
  (wanted: AskAiMessageRecord, isWanted: () => boolean): AppThunk<Promise<number | null>> =>
  async (dispatch, getState) => {
    const placeIn = (messages: readonly AskAiMessageRecord[]) =>
      messages.findIndex((message) => sameAskAiMessage(message, wanted));
    const { messages: shown, conversationId } = getState().askAi;
    const known = placeIn(shown);
    if (known >= 0 || !conversationId) return known >= 0 ? known : null;
    const isUntouched = whileTranscriptUnchanged(getState);
    // Holds the raw turns of all pages read so far. Each further page is older, so it is put in
    // front.
    const read: unknown[] = [];
    for (let page = 1; ; page++) {
      const query = { page, perPage: HISTORY_PAGE_SIZE };
      const response = requireResponse(await getAskAiHistory(selectSessionId(getState()), conversationId, query));
      // Checked after each page, because the user may have moved on during the request. Loading
      // the history then would overwrite what is displayed now.
      if (!isWanted() || !isUntouched()) return null;
      const turns = Array.isArray(response.messages) ? response.messages : [];
      read.unshift(...turns);
      const messages = toAskAiMessages(read);
      const place = placeIn(messages);
      if (place >= 0) {
        // The index counts from the oldest turn read, so it is valid only for this list, which
        // therefore has to be in the store before the index is returned.
        dispatch(askAiActions.askAiHistoryLoaded({ conversationId, messages }));
        return place;
      }
      // An empty page also ends the loop, which could otherwise run forever if `has_more` stayed
      // true.
      if (response.has_more !== true || turns.length === 0) return null;
    }
  };

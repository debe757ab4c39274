/*
 * Runs the channel directory: opening and closing it, loading its pages, and joining or opening a
 * channel from its rows. The query lives in the `channels` slice, and each load merges its change
 * there first and then sends what the slice holds. The shared `generation` lets only the newest
 * load write its page or its error. Joins do not use that number, so several can run side by side,
 * each reported under its own channel id.
 */
import { lateBound } from '../foundation/lateBound';
import { log } from '../foundation/log/log';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { uncoverConversation } from '../navigation/panelThunks';
import { returnToChat, selectChatId } from '../navigation/selectChatId';
import { toChannelRow } from '../server/chatAdapters/channelRows';
import { describeFailure, failureWords, toServerRefusal } from '../server/chatAdapters/failures';
import type { ChannelRow } from '../server/chatAdapters/records';
import { eachOf, isPayload, numberOrNull } from '../server/chatAdapters/valueRules';
import { chatService } from '../server/chatService/chatService';
import { requireResponse } from '../server/requireResponse';
import { askToJoin } from './askToJoin';
import { type BrowseQuery, channelsActions } from './channelsSlice';
import { findChatIdByRoomId } from './findChatIdByRoomId';

/**
 * Used only when the response names no page size. The request itself does not send it.
 */
const PAGE_SIZE = 30;

/** Sequence number of the newest request. Responses to earlier ones are ignored. */
let generation = 0;

/**
 * Turns the response into the page that the slice stores and fills the gaps. With `counts: { all:
 * 1 }` and nothing else in `meta`, the result has 1, 0 and 0 as counts, the asked page, 30 per
 * page and no further page.
 */
function toPage(response: { channels?: unknown; meta?: unknown }, askedPage: number) {
  const meta = isPayload(response.meta) ? response.meta : {};
  const counts = isPayload(meta.counts) ? meta.counts : {};
  const countOf = (filter: string) => numberOrNull(counts[filter]) ?? 0;
  return {
    rows: eachOf(response.channels, toChannelRow),
    counts: { all: countOf('all'), mine: countOf('mine'), archived: countOf('archived') },
    page: numberOrNull(meta.page) ?? askedPage,
    perPage: numberOrNull(meta.per_page) ?? PAGE_SIZE,
    hasMore: Boolean(meta.has_more),
  };
}

/**
 * Loads a page of the channel directory. `change` only needs the fields that differ from the last request, for example
 * the search text.
 */
export const browseChannelsAsync =
  (change: Partial<BrowseQuery> = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    dispatch(channelsActions.browseQueryChanged(change));
    // Must be read after the dispatch above, because `change` may hold only one field and the
    // others come from the store.
    const { q, filter, sort, page } = getState().channels.browse;
    const asked = ++generation;
    const stillSignedIn = whileSignedIn(getState);
    const isCurrent = () => asked === generation && stillSignedIn();
    dispatch(channelsActions.browseLoadStarted());
    try {
      const response = requireResponse(
        await chatService.listChannels(getState().auth.sessionId, { q, filter, sort, page }),
      );
      if (!isCurrent()) return;
      dispatch(channelsActions.browseLoaded(toPage(response, page)));
    } catch (failure) {
      // An outdated failure is dropped without a log entry, so that it cannot put an error over
      // the rows of a newer request.
      if (!isCurrent()) return;
      log.warn('[channels/browse]', describeFailure(failure));
      dispatch(channelsActions.browseLoadFailed(toServerRefusal(failure).message));
    }
  };

export const openBrowseChannels = (): AppThunk => (dispatch) => {
  dispatch(channelsActions.browseOpened());
  dispatch(uncoverConversation());
  // Not awaited, so the directory is open while its first page still loads. `browseChannelsAsync`
  // catches a failed request itself and stores the message.
  void dispatch(browseChannelsAsync({ page: 1 }));
};

export const closeBrowseChannels = (): AppThunk => (dispatch) => {
  dispatch(channelsActions.browseClosed());
  dispatch(returnToChat());
};

/** Joins a channel without opening it, because the user may want to join more. */
export const joinChannelAsync =
  ({ id }: Pick<ChannelRow, 'id'>): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    dispatch(channelsActions.joinStarted(id));
    try {
      const response = await askToJoin(getState().auth.sessionId, id);
      if (!stillSignedIn()) return;
      // The response may come without a room. The row is marked as joined all the same, but the
      // chat list is only updated when there is a room to add.
      if (isPayload(response?.room)) dispatch(lateBound.getChatsActions().upsertRoom(response.room));
      dispatch(channelsActions.joinFinished({ id, joined: true }));
    } catch (failure) {
      if (!stillSignedIn()) return;
      log.warn('[channels/join]', describeFailure(failure));
      dispatch(channelsActions.joinFinished({ id, joined: false, error: failureWords(failure) }));
    }
  };

export const openBrowsedChannel =
  ({ id, raw }: Pick<ChannelRow, 'id' | 'raw'>): AppThunk =>
  (dispatch, getState) => {
    // A channel that is not in the chat list yet is first added from the row's raw payload, which
    // yields the chat id to select.
    const chatId = findChatIdByRoomId(getState(), id) ?? dispatch(lateBound.getChatsActions().upsertRoom(raw));
    if (chatId) dispatch(selectChatId(chatId));
  };

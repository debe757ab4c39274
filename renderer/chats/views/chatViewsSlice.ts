/*
 * Keeps the state of the views that can replace the conversation: which one is open, the unread
 * counts, and the loaded threads and mentions. Both lists take the same path, in which a started
 * action is followed by a loaded or failed one and shared paging functions merge the rows. The
 * reducers make no requests; they apply results that are dispatched to them. Edits and deletions
 * of messages change both lists in place, and opening a chat or the channel browser closes the
 * view.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { channelsActions } from '../../channels/channelsSlice';
import { mentionTagsToText, splitMentionTags } from '../../foundation/messageText/mentionMarkup';
import type { RootState } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import type { MentionRow, ParentThreadLine, ThreadCard } from '../../server/chatAdapters/records';
import { type EditedMessage, messageEditedInViews, messageGoneFromViews } from './shared/messageInViews';
import { emptyList, type FailedPage, type PagedList, pageFailed, pageStarted, takePage } from './shared/pagedList';

/**
 * takePage receives this as the size of a full page, so it has to equal the limit that the request
 * was sent with.
 */
export const THREADS_PAGE_SIZE = 30;
export const MENTIONS_PAGE_SIZE = 50;

/** Views that can replace the conversation. */
export type ChatView = 'threads' | 'mentions' | 'saved' | 'unreads' | 'drafts' | 'deleted';

export interface ThreadList extends PagedList<ThreadCard> {
  /**
   * Null until the server has given a total.
   */
  totalCount: number | null;
  /** Value to send with the request for the next page. Null when there are no older threads. */
  nextBefore: number | null;
  /** IDs of the first messages of the threads that the user is unfollowing right now. */
  unfollowing: number[];
}

interface MentionList extends PagedList<MentionRow> {
  hasMore: boolean;
  /**
   * Marks where the next page starts: mentions older than this ID are requested.
   */
  oldestId: number | null;
  /** The room to which the list is limited. Null when it shows the mentions in all rooms. */
  roomId: number | null;
}

interface ChatViewsState {
  open: ChatView | null;
  unreadThreadCount: number;
  unreadMentionCount: number;
  threads: ThreadList;
  mentions: MentionList;
}

/**
 * The total is not part of this, because it has its own action. The rows of a late response can
 * then be used without its outdated total.
 */
interface LoadedThreads {
  rows: ThreadCard[];
  nextBefore: number | null;
  more?: boolean;
}

interface LoadedMentions extends Pick<MentionList, 'roomId' | 'rows' | 'hasMore' | 'oldestId'> {
  more?: boolean;
}

interface EndedUnfollow {
  rootServerId: number;
  /**
   * False without an error means that the request succeeded but the thread is still followed.
   */
  unfollowed: boolean;
  error?: string | null;
}

/**
 * Also the starting point after a change of filter, so a field added here is reset together with
 * the rows.
 */
const noMentions: MentionList = { ...emptyList, rows: [], hasMore: false, oldestId: null, roomId: null };

const initialState: ChatViewsState = {
  open: null,
  unreadThreadCount: 0,
  unreadMentionCount: 0,
  threads: { ...emptyList, rows: [], totalCount: null, nextBefore: null, unfollowing: [] },
  mentions: noMentions,
};

/**
 * Accepts whatever the server sent: 7.9 becomes 7, while null, text, negative numbers and infinity
 * become 0.
 */
const toCount = (value: unknown): number =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? Math.floor(value) : 0;

const threadId = ({ rootServerId }: ThreadCard): number => rootServerId;

/**
 * Changes the card in place, so it may only be called on a draft inside a reducer. The edited
 * message can be the root or one of the latest replies; if it is neither, the card stays as it is.
 * Text and mention tags are replaced together because both come from the same body.
 */
function editInThread(card: ThreadCard, { serverId, body }: EditedMessage): void {
  const edited = [card.root, ...card.latestReplies].find((each) => each.serverId === serverId);
  if (!edited) return;
  const { body: message, mentionTags } = splitMentionTags(body);
  Object.assign(edited, { message, mentionTags });
}

/**
 * Lowers the total by the number of rows really removed, so an ID that is not listed changes
 * nothing. With a total of 46, dropping 2 rows gives 44. An unknown total stays null.
 */
function dropThreads(threads: ThreadList, isGone: (card: ThreadCard) => boolean): void {
  const kept = threads.rows.filter((card) => !isGone(card));
  const dropped = threads.rows.length - kept.length;
  if (threads.totalCount !== null) threads.totalCount = Math.max(threads.totalCount - dropped, 0);
  threads.rows = kept;
}

const chatViewsSlice = createSlice({
  name: 'chatViews',
  initialState,
  reducers: {
    viewOpened(state, { payload }: PayloadAction<ChatView>) {
      state.open = payload;
    },
    viewClosed(state) {
      state.open = null;
    },
    unreadThreadCountLoaded(state, { payload }: PayloadAction<unknown>) {
      state.unreadThreadCount = toCount(payload);
    },
    unreadMentionCountLoaded(state, { payload }: PayloadAction<unknown>) {
      state.unreadMentionCount = toCount(payload);
    },

    threadsTotalCountLoaded({ threads }, { payload }: PayloadAction<unknown>) {
      threads.totalCount = toCount(payload);
    },
    threadsLoadStarted({ threads }, { payload }: PayloadAction<{ more?: boolean }>) {
      pageStarted(threads, payload.more);
    },
    threadsLoaded({ threads }, { payload: { rows, nextBefore, more } }: PayloadAction<LoadedThreads>) {
      const isEnd = takePage(threads, rows, {
        more,
        pageSize: THREADS_PAGE_SIZE,
        idOf: threadId,
        // A thread without a reply time is placed as the oldest.
        placeOf: ({ lastReplyAt }) => lastReplyAt ?? 0,
      });
      // The cursor moves only if this page is now the end of the list. After a reload of the first
      // page it keeps pointing past the older pages that are still loaded.
      if (isEnd) threads.nextBefore = nextBefore;
    },
    threadsLoadFailed({ threads }, { payload }: PayloadAction<FailedPage>) {
      pageFailed(threads, payload);
    },
    threadRead({ threads }, { payload: rootServerId }: PayloadAction<number>) {
      const card = threads.rows.find((each) => each.rootServerId === rootServerId);
      if (card) card.unread = 0;
    },
    unfollowStarted({ threads }, { payload: rootServerId }: PayloadAction<number>) {
      // Keeps an ID from being listed twice when the action is repeated. The error of an earlier
      // attempt is cleared along with it.
      if (!threads.unfollowing.includes(rootServerId)) threads.unfollowing.push(rootServerId);
      threads.error = null;
    },
    unfollowFinished({ threads }, { payload: { rootServerId, unfollowed, error } }: PayloadAction<EndedUnfollow>) {
      // Runs for each outcome, so a refused request does not leave the thread marked as being
      // unfollowed.
      threads.unfollowing = threads.unfollowing.filter((id) => id !== rootServerId);
      if (unfollowed) dropThreads(threads, (card) => card.rootServerId === rootServerId);
      if (error) threads.error = error;
    },
    threadLineChanged({ threads }, { payload }: PayloadAction<ParentThreadLine & { removedReplyId?: number | null }>) {
      const { rootServerId, replyCount, lastReplyAt, repliers, removedReplyId } = payload;
      const card = threads.rows.find((each) => each.rootServerId === rootServerId);
      if (!card) return;
      // A thread whose last reply was deleted is no longer a thread, so its card goes and the
      // total is lowered.
      if (replyCount <= 0) {
        dropThreads(threads, (each) => each.rootServerId === rootServerId);
        return;
      }
      // There cannot be more unread replies than replies: with 5 unread and 2 replies left, unread
      // becomes 2.
      Object.assign(card, { replyCount, lastReplyAt, repliers, unread: Math.min(card.unread, replyCount) });
      if (removedReplyId) card.latestReplies = card.latestReplies.filter(({ serverId }) => serverId !== removedReplyId);
    },
    threadsErrorCleared({ threads }) {
      threads.error = null;
    },
    roomLeftViews({ threads }, { payload: roomId }: PayloadAction<number>) {
      dropThreads(threads, (card) => card.roomId === roomId);
    },

    mentionsFilterChanged(state, { payload: roomId }: PayloadAction<number | null>) {
      // Choosing the same room again keeps the loaded rows. Another room starts from an empty
      // list, so rows of two filters never mix.
      if (state.mentions.roomId !== roomId) state.mentions = { ...noMentions, roomId };
    },
    mentionsLoadStarted({ mentions }, { payload }: PayloadAction<{ more?: boolean }>) {
      pageStarted(mentions, payload.more);
    },
    mentionsLoaded({ mentions }, { payload }: PayloadAction<LoadedMentions>) {
      const { roomId, rows, hasMore, oldestId, more } = payload;
      // The filter may have changed during the request. A response for room 5 is dropped once the
      // list shows room 8, and failures are checked in the same way below.
      if (roomId !== mentions.roomId) return;
      const isEnd = takePage(mentions, rows, {
        more,
        pageSize: MENTIONS_PAGE_SIZE,
        idOf: ({ id }) => id,
        placeOf: ({ createdAt }) => createdAt,
      });
      if (isEnd) Object.assign(mentions, { hasMore, oldestId });
    },
    mentionsLoadFailed({ mentions }, { payload }: PayloadAction<FailedPage & { roomId: number | null }>) {
      if (payload.roomId === mentions.roomId) pageFailed(mentions, payload);
    },
  },
  extraReducers: (builder) =>
    builder
      .addCase(messageEditedInViews, ({ threads, mentions }, { payload }) => {
        for (const card of threads.rows) editInThread(card, payload);
        for (const row of mentions.rows) {
          if (row.messageId === payload.serverId) row.text = mentionTagsToText(payload.body);
        }
      })
      .addCase(messageGoneFromViews, ({ threads, mentions }, { payload: serverId }) => {
        // If the message started a thread, the whole card goes. If it was a reply, only the
        // preview loses it here, and the reply count is updated by `threadLineChanged`.
        dropThreads(threads, (card) => card.rootServerId === serverId);
        for (const card of threads.rows) {
          card.latestReplies = card.latestReplies.filter((reply) => reply.serverId !== serverId);
        }
        mentions.rows = mentions.rows.filter((row) => row.messageId !== serverId);
      })
      .addCase(navigationSliceActions.selectChat, (state, { payload }) => {
        // Closing a chat selects an empty ID, which must leave the view open.
        if (payload) state.open = null;
      })
      .addCase(channelsActions.browseOpened, (state) => {
        state.open = null;
      }),
});

export const chatViewsReducer = chatViewsSlice.reducer;
export const chatViewsActions = chatViewsSlice.actions;

export const selectOpenChatView = ({ chatViews }: RootState): ChatView | null => chatViews.open;

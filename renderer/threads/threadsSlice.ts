import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { changeOfMessage } from '../conversation/store/changeOfMessage';
import { closesSidePanel, navigationSliceActions } from '../navigation/navigationSlice';
import { withLaterChanges } from '../realtime/messages/pendingCopies';
import type { AttachmentItem, Message, ThreadMessage } from '../server/chatAdapters/records';

export interface ThreadAiSummary {
  text: string;
  updatedAt: string | null;
}

export interface ThreadPanel {
  chatId: string;
  roomId: number;
  rootServerId: number;
  status: 'loading' | 'ready' | 'failed';
  error: string | null;
  root: ThreadMessage | null;
  /** Oldest first. The user's own replies that are still being sent are added by `useShownThread`. */
  replies: ThreadMessage[];
  replyCount: number;
  /** True when the server has older replies that are not loaded. */
  hasMore: boolean;
  loadingOlder: boolean;
  following: boolean;
  followBusy: boolean;
  /** True when the next reply will also be sent to the channel. */
  alsoSend: boolean;
  /** The message to which the thread scrolls. It is highlighted for a few seconds. */
  highlightServerId: number | null;
  /**
   * Increases each time the user opens the thread. If the thread was already open, this moves the keyboard focus to its
   * reply box.
   */
  openings: number;
  /**
   * The first unread reply. The "new messages" line appears above it. The line doesn't move while the thread is visible.
   */
  newLineServerId: number | null;
  newLinePlaced: boolean;
  summary?: ThreadAiSummary | null;
}

/** A text that Ask AI has written for the reply box. */
export interface ReplyFill {
  id: number;
  roomId: number;
  rootServerId: number;
  text: string;
}

/** The state of a reply box besides its text. It is kept when the thread is closed. */
export interface ReplyBox {
  files: AttachmentItem[];
  /** Text of a reply that was not sent. The reply box inserts it as soon as the thread is open. */
  returnedText: string | null;
  /** The reason why the reply was not sent. */
  error: string | null;
}

interface ThreadsState {
  panel: ThreadPanel | null;
  replyFill: ReplyFill | null;
  /** The reply boxes, keyed by the `draftKey` of their thread. */
  boxes: Record<string, ReplyBox>;
}

/**
 * The data with which a thread opens. The optional fields are copied from the conversation, and are shown until the
 * thread has been loaded.
 */
type OpenedThread = Pick<ThreadPanel, 'chatId' | 'roomId' | 'rootServerId' | 'highlightServerId'> &
  Partial<Pick<ThreadPanel, 'root' | 'replyCount' | 'following'>>;

interface LoadedThread extends Pick<ThreadPanel, 'root' | 'replies' | 'replyCount' | 'hasMore' | 'following'> {
  requestedId: number;
  /** IDs of the replies that were already shown before the thread was requested. */
  knownIds: readonly number[];
  newLineServerId: number | null;
  summary?: ThreadAiSummary | null;
}

interface ReceivedReply {
  rootServerId: number;
  reply: ThreadMessage;
  replyCount?: number | null;
  /** True when the reply is new to the user, and another view covers the thread. */
  isMissed?: boolean;
}

interface ReturnedReply {
  draftKey: string;
  text: string;
  files: readonly AttachmentItem[];
  error: string | null;
}

type PinChanged = PayloadAction<{ roomId: number; serverId: number; pinned: boolean }, 'pins/pinChanged'>;

const initialState: ThreadsState = { panel: null, replyFill: null, boxes: {} };

export const EMPTY_BOX: ReplyBox = { files: [], returnedText: null, error: null };

function boxOf({ boxes }: ThreadsState, draftKey: string): ReplyBox {
  boxes[draftKey] ??= { ...EMPTY_BOX };
  return boxes[draftKey] as ReplyBox;
}

const KEPT_REPLIES = 100;

/** Returns the first message of the thread and its replies as one list. */
const messagesOf = ({ root, replies }: ThreadPanel): ThreadMessage[] => (root ? [root, ...replies] : replies);

export const findThreadMessage = (panel: ThreadPanel | null, serverId: number): ThreadMessage | undefined =>
  panel ? messagesOf(panel).find((message) => message.serverId === serverId) : undefined;

function patch({ panel }: ThreadsState, serverId: number, fields: Partial<ThreadMessage>): void {
  const message = findThreadMessage(panel, serverId);
  if (message) Object.assign(message, changeOfMessage(message, fields));
}

/** Sorts messages by age, the oldest first. Messages without a server ID are still being sent, so they come last. */
const byAge = (a: ThreadMessage, b: ThreadMessage): number =>
  (a.serverId ?? Number.MAX_SAFE_INTEGER) - (b.serverId ?? Number.MAX_SAFE_INTEGER);

const panelOf = ({ panel }: ThreadsState, rootServerId: number): ThreadPanel | null =>
  panel?.rootServerId === rootServerId ? panel : null;

function closePanel(state: ThreadsState): void {
  state.panel = null;
  state.replyFill = null;
}

const slice = createSlice({
  name: 'threads',
  initialState,
  reducers: {
    panelOpened(state, { payload }: PayloadAction<OpenedThread>) {
      const open = panelOf(state, payload.rootServerId);
      if (open?.status === 'ready') {
        open.highlightServerId = payload.highlightServerId;
        open.openings += 1;
        return;
      }
      state.panel = {
        root: null,
        replyCount: 0,
        following: false,
        ...payload,
        openings: (open?.openings ?? 0) + 1,
        status: 'loading',
        error: null,
        replies: [],
        hasMore: false,
        loadingOlder: false,
        followBusy: false,
        alsoSend: false,
        newLineServerId: null,
        newLinePlaced: false,
      };
    },
    panelClosed: closePanel,
    panelLoadStarted({ panel }) {
      if (panel?.status === 'failed') panel.status = 'loading';
    },
    panelLoaded(state, { payload }: PayloadAction<LoadedThread>) {
      const panel = panelOf(state, payload.requestedId);
      if (!panel) return;
      const { root, replies } = payload;
      const serverIds = replies.flatMap(({ serverId }) => serverId ?? []);
      const newest = Math.max(0, ...serverIds);
      const oldest = Math.min(...serverIds);
      // Keeps replies that arrived while the thread was being loaded, because the response may lack them. If the
      // response lacks a recent reply that was already shown before, that reply was deleted.
      const newer = panel.replies.filter(
        ({ serverId }) => serverId !== null && serverId > newest && !payload.knownIds.includes(serverId),
      );
      // Keeps older replies only if the response contains some of the shown replies. Otherwise, replies could be
      // missing in between.
      const isConnected =
        payload.hasMore && panel.replies.some(({ serverId }) => serverId !== null && serverIds.includes(serverId));
      const older = isConnected ? panel.replies.filter(({ serverId }) => serverId !== null && serverId < oldest) : [];
      panel.status = 'ready';
      panel.error = null;
      panel.root = root;
      if (root?.serverId) panel.rootServerId = root.serverId;
      panel.replies = [...older, ...replies, ...newer];
      panel.replyCount = Math.max(payload.replyCount + newer.length, older.length + replies.length);
      if (older.length === 0) panel.hasMore = payload.hasMore;
      panel.following = payload.following;
      if (!panel.newLinePlaced) panel.newLineServerId = payload.newLineServerId;
      panel.newLinePlaced = true;
      if (payload.summary !== undefined) panel.summary = payload.summary;
    },
    panelLoadFailed(state, { payload }: PayloadAction<{ requestedId: number; error: string | null }>) {
      const panel = panelOf(state, payload.requestedId);
      // If a thread that is already shown can't be loaded again, its replies stay visible, and the user doesn't lose
      // the reply that they are writing.
      if (!panel || panel.status === 'ready') return;
      panel.status = 'failed';
      panel.error = payload.error;
      state.replyFill = null;
    },
    replyFillRequested(state, { payload }: PayloadAction<Omit<ReplyFill, 'id'>>) {
      state.replyFill = { ...payload, id: (state.replyFill?.id ?? 0) + 1 };
    },
    replyFillConsumed(state, { payload }: PayloadAction<number>) {
      if (state.replyFill?.id === payload) state.replyFill = null;
    },
    olderLoadChanged(state, { payload }: PayloadAction<Pick<ThreadPanel, 'rootServerId' | 'loadingOlder'>>) {
      const panel = panelOf(state, payload.rootServerId);
      if (panel) panel.loadingOlder = payload.loadingOlder;
    },
    olderLoaded(state, { payload }: PayloadAction<Pick<ThreadPanel, 'rootServerId' | 'replies' | 'hasMore'>>) {
      const panel = panelOf(state, payload.rootServerId);
      if (!panel) return;
      const known = new Set(panel.replies.flatMap(({ serverId }) => serverId ?? []));
      const older = payload.replies.filter(({ serverId }) => serverId === null || !known.has(serverId));
      panel.loadingOlder = false;
      panel.replies.unshift(...older);
      panel.hasMore = payload.hasMore;
    },
    /** Unloads all but the newest replies. The user can load the others again. */
    olderReleased({ panel }) {
      if (!panel || panel.loadingOlder || panel.highlightServerId !== null) return;
      panel.replies = panel.replies.slice(-KEPT_REPLIES);
      panel.hasMore = true;
    },
    replyReceived(state, { payload }: PayloadAction<ReceivedReply>) {
      const { reply, replyCount } = payload;
      const panel = panelOf(state, payload.rootServerId);
      if (!panel) return;
      if (payload.isMissed) panel.newLineServerId ??= reply.serverId;
      const { replies } = panel;
      const sameId = replies.findIndex(({ serverId }) => serverId !== null && serverId === reply.serverId);
      const others = replies.filter((_each, place) => place !== sameId);
      const known = replies[sameId];
      panel.replies = [...others, known ? withLaterChanges(reply, known) : reply].toSorted(byAge);
      if (replyCount && replyCount > 0) panel.replyCount = replyCount;
      else if (sameId < 0) panel.replyCount += 1;
    },
    /** Called when the user leaves the thread after reading all replies. */
    newLineRemoved(state, { payload: rootServerId }: PayloadAction<number>) {
      const panel = panelOf(state, rootServerId);
      if (panel) panel.newLineServerId = null;
    },
    messagePatched(
      state,
      { payload }: PayloadAction<{ serverId: number; patch: Partial<ThreadMessage> | Partial<Message> }>,
    ) {
      patch(state, payload.serverId, payload.patch as Partial<ThreadMessage>);
    },
    /** Called when the server has refused to delete a reply. Shows the reply again. */
    replyRestored(state, { payload }: PayloadAction<{ rootServerId: number; reply: ThreadMessage }>) {
      const panel = panelOf(state, payload.rootServerId);
      if (!panel || panel.replies.some(({ id }) => id === payload.reply.id)) return;
      panel.replies = [...panel.replies, payload.reply].toSorted(byAge);
      panel.replyCount += 1;
    },
    threadLineChanged(state, { payload }: PayloadAction<Pick<ThreadPanel, 'rootServerId' | 'replyCount'>>) {
      const { panel } = state;
      const { rootServerId, replyCount } = payload;
      if (!panel || (panel.rootServerId !== rootServerId && panel.root?.serverId !== rootServerId)) return;
      panel.replyCount = Math.max(replyCount, 0);
    },
    messageRemoved(state, { payload: serverId }: PayloadAction<number>) {
      const { panel } = state;
      if (!panel) return;
      if (panel.rootServerId === serverId || panel.root?.serverId === serverId) {
        state.panel = null;
        return;
      }
      const at = panel.replies.findIndex((reply) => reply.serverId === serverId);
      if (at < 0) return;
      panel.replies.splice(at, 1);
      panel.replyCount = Math.max(panel.replyCount - 1, 0);
    },
    alsoSendChanged({ panel }, { payload }: PayloadAction<boolean>) {
      if (panel) panel.alsoSend = payload;
    },
    followBusyChanged(state, { payload }: PayloadAction<Pick<ThreadPanel, 'rootServerId' | 'followBusy'>>) {
      const panel = panelOf(state, payload.rootServerId);
      if (panel) panel.followBusy = payload.followBusy;
    },
    followChanged(state, { payload }: PayloadAction<Pick<ThreadPanel, 'rootServerId' | 'following'>>) {
      const panel = panelOf(state, payload.rootServerId);
      if (panel) panel.following = payload.following;
    },
    boxFilesChanged(state, { payload }: PayloadAction<{ draftKey: string; files: AttachmentItem[] }>) {
      boxOf(state, payload.draftKey).files = payload.files;
    },
    boxReturned(state, { payload: { draftKey, text, files, error } }: PayloadAction<ReturnedReply>) {
      const box = boxOf(state, draftKey);
      const known = new Set(box.files.map(({ fileObj }) => fileObj));
      box.files = [...box.files, ...files.filter(({ fileObj }) => !known.has(fileObj))];
      if (text) box.returnedText = box.returnedText ? `${box.returnedText}\n${text}` : text;
      box.error = error ?? box.error;
    },
    sendErrorCleared(state, { payload: draftKey }: PayloadAction<string>) {
      boxOf(state, draftKey).error = null;
    },
    boxTextTaken(state, { payload: draftKey }: PayloadAction<string>) {
      boxOf(state, draftKey).returnedText = null;
    },
    highlightCleared({ panel }) {
      if (panel) panel.highlightServerId = null;
    },
  },
  extraReducers: (builder) =>
    builder
      .addCase(navigationSliceActions.selectChat, (state, { payload }) => {
        if (state.panel?.chatId !== payload) state.panel = null;
        state.replyFill = null;
      })
      .addCase('pins/pinChanged', (state, { payload }: PinChanged) => {
        const { roomId, serverId, pinned } = payload;
        if (state.panel?.roomId === roomId) patch(state, serverId, { pinned });
      })
      .addMatcher(closesSidePanel('threads/panelOpened'), closePanel),
});

export const threadsReducer = slice.reducer;
export const threadsActions = slice.actions;

import { findChatByRoomId } from '../chats/store/findChatByRoomId';
import { findMessageByServerId } from '../conversation/store/findMessageByServerId';
import { withPending } from '../conversation/store/pendingChanges';
import { log } from '../foundation/log/log';
import { bodyWithGroups, splitMentionTags } from '../foundation/messageText/mentionMarkup';
import { readLatest, startSessionTimer, stopSessionTimer, whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../foundation/store/store';
import { retryDelaySeconds } from '../foundation/utils/timing';
import { announce, type RealtimeEvents } from '../realtime/featureHooks';
import { restoreOmittedBody } from '../realtime/messages/pendingCopies';
import { isWindowWatched } from '../realtime/presence/userActivity';
import type { ThreadMessage } from '../server/chatAdapters/records';
import { applyThreadReply, toThreadMessage } from '../server/chatAdapters/threads';
import { numberOrNull } from '../server/chatAdapters/valueRules';
import { chatService } from '../server/chatService/chatService';
import { isRefused } from '../server/lostResponses/outcomeOfChange';
import { retryWaitMs } from '../server/lostResponses/sendUntilKnown';
import { loadThreadPanel } from './loadThreadPanel';
import { showSavedReplyNotice } from './replyDrafts';
import { isThreadPanelVisible, selectThreadPanel } from './threadsSelectors';
import { findThreadMessage, type ThreadPanel, threadsActions } from './threadsSlice';
import { emptyThreadLine, updateThreadLine } from './updateThreadLine';

const READ_AFTER_MS = 1500;
const READ_TIMER = 'thread read';
const REREAD_TIMER = 'thread read again';

function withKnownBody(reply: ThreadMessage, { replies }: ThreadPanel, { sendBar }: RootState): ThreadMessage {
  const known =
    sendBar.pendingSends[reply.clientUuid ?? '']?.copy ??
    replies.find(({ serverId }) => serverId !== null && serverId === reply.serverId);
  return restoreOmittedBody(reply, known);
}

/** Loads the text of a reply whose event doesn't contain it, for example because the text is too long. */
const loadOmittedBody =
  ({ chatId, roomId }: ThreadPanel, serverId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const response = await readLatest(`thread reply ${roomId}:${serverId}`, getState, () =>
        chatService.readOneMessage(getState().auth.sessionId, roomId, serverId),
      );
      const patch = toThreadMessage(response, { teamId: roomId, isGroupChat: true, chatId });
      if (!patch || !stillSignedIn()) return;
      dispatch(threadsActions.messagePatched({ serverId, patch: withPending(roomId, serverId, patch) }));
    } catch (failure) {
      log.warn('[threads/shed-reply]', failure);
      // The text of the reply could not be loaded. The whole thread is loaded again, because the reply would otherwise
      // stay empty.
      if (stillSignedIn()) void dispatch(reloadThreadAfterLoss(roomId));
    }
  };

/** True when replies may have arrived in the open thread while the user was not looking at it. */
let hasUnseen = false;

const isLookedAt = (state: RootState) => isThreadPanelVisible(state) && isWindowWatched();

const markOpenThreadRead =
  (failures: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const panel = selectThreadPanel(getState());
    if (!panel?.root) return;
    hasUnseen = !isLookedAt(getState());
    if (hasUnseen) return;
    const { roomId, rootServerId: rootId } = panel;
    const stillSignedIn = whileSignedIn(getState);
    try {
      await chatService.markThreadRead(getState().auth.sessionId, roomId, rootId);
      await dispatch(announce('threadRead', { roomId, rootId }));
    } catch (failure) {
      log.warn('[threads/mark-read]', failure);
      if (isRefused(failure) || !stillSignedIn()) return;
      const again = failures + 1;
      startSessionTimer(READ_TIMER, retryWaitMs(failure, again), () => dispatch(markOpenThreadRead(again)));
    }
  };

/** Marks the thread as read when no further reply has arrived for `READ_AFTER_MS`. */
const markReadSoon = (): AppThunk => (dispatch) => {
  stopSessionTimer(READ_TIMER);
  startSessionTimer(READ_TIMER, READ_AFTER_MS, () => dispatch(markOpenThreadRead(0)));
};

/** Called when the user returns to the open thread, for example from another window or from a view that covered it. */
export const lookAtOpenThread = (): AppThunk => (dispatch) => {
  if (hasUnseen) dispatch(markReadSoon());
};

export const threadReplyArrived =
  ({ chatId, roomId: room, message, isSelf }: RealtimeEvents['threadReplied']): AppThunk =>
  (dispatch, getState) => {
    const roomId = Number(room);
    const rootServerId = numberOrNull(message.parent_message_id) ?? 0;
    const arrived = toThreadMessage(message, { teamId: roomId, isGroupChat: true, chatId });
    if (rootServerId <= 0 || !arrived) return;
    const open = selectThreadPanel(getState());
    const panel = open?.rootServerId === rootServerId ? open : null;
    const isShed = message.body_omitted === true;
    const reply = panel && isShed ? withKnownBody(arrived, panel, getState()) : arrived;
    const replyCount = numberOrNull(message.parent_replies_count);
    const isMissed = !isSelf && !isThreadPanelVisible(getState());
    dispatch(threadsActions.replyReceived({ rootServerId, reply, replyCount, isMissed }));
    if (panel && isShed && reply.serverId) void dispatch(loadOmittedBody(panel, reply.serverId));

    const { userId, userName, userImage, createdAt } = reply;
    const author = userId ? { id: userId, name: userName ?? '', avatarUrl: userImage } : null;
    dispatch(
      updateThreadLine(chatId, rootServerId, (line) => {
        // The response to a sent voice note has no count, and often arrives after its push event. Without this check, the
        // note would be counted twice.
        const isCounted = replyCount === null && createdAt && (line?.lastReplyAt ?? 0) >= createdAt;
        const parentRepliesCount = isCounted ? line?.replyCount : replyCount;
        return applyThreadReply(line, { parentRepliesCount, author, createdAt, isSelf });
      }),
    );

    // The server makes users follow a thread when they reply. The "Follow" button shows this without another request.
    if (panel && isSelf) dispatch(threadsActions.followChanged({ rootServerId, following: true }));
    if (panel && !isSelf) dispatch(markReadSoon());
  };

export const applyThreadEdit =
  ({ roomId, serverId, body, mentionChannels }: RealtimeEvents['messageEdited']): AppThunk =>
  (dispatch, getState) => {
    if (!selectThreadPanel(getState())) return;
    const { body: message, mentionTags } = splitMentionTags(body);
    const text = { message, mentionTags, bodyWithGroups: bodyWithGroups(body) };
    const edited = { ...text, isEdited: true, ...(mentionChannels && { mentionChannels }) };
    dispatch(threadsActions.messagePatched({ serverId, patch: withPending(roomId, serverId, edited) }));
  };

/** Removes a message from the open thread. If it is the first message of the thread, the thread closes. */
export const removeThreadReply =
  (serverId: number): AppThunk =>
  (dispatch, getState) => {
    const panel = selectThreadPanel(getState());
    if (!panel) return;
    const { chatId, rootServerId, replies, replyCount, following } = panel;
    dispatch(threadsActions.messageRemoved(serverId));
    if (!replies.some((reply) => reply.serverId === serverId)) return;
    dispatch(
      updateThreadLine(chatId, rootServerId, (line) => {
        const known = line ?? { ...emptyThreadLine, replyCount, following };
        return { ...known, replyCount: Math.max(known.replyCount - 1, 0) };
      }),
    );
  };

/**
 * Called when any user has deleted a message. Removes it from the open thread, and updates the number of replies that
 * the conversation shows.
 */
export const threadMessageRemoved =
  ({ roomId, serverId, removed, parentThread }: RealtimeEvents['messageRemoved']): AppThunk =>
  (dispatch, getState) => {
    const panel = selectThreadPanel(getState());
    const wasShown = findThreadMessage(panel, serverId) !== undefined;
    const chatId = findChatByRoomId(getState(), roomId)?.id ?? '';
    if (panel && [panel.rootServerId, panel.root?.serverId].includes(serverId)) dispatch(showSavedReplyNotice(panel));
    dispatch(removeThreadReply(serverId));
    if (parentThread && parentThread.rootServerId !== serverId) {
      const { rootServerId, ...line } = parentThread;
      const isFollowed = panel?.rootServerId === rootServerId && panel.following;
      dispatch(
        updateThreadLine(chatId, rootServerId, (known) => ({ ...line, following: known?.following ?? isFollowed })),
      );
      dispatch(threadsActions.threadLineChanged({ rootServerId, replyCount: line.replyCount }));
      return;
    }
    const rootServerId = removed?.inThread && !parentThread && !wasShown ? removed.repliedMsg?.id : null;
    const line = findMessageByServerId(getState(), roomId, rootServerId)?.thread;
    if (!rootServerId || !line) return;
    dispatch(updateThreadLine(chatId, rootServerId, () => ({ ...line, replyCount: Math.max(line.replyCount - 1, 0) })));
  };

/** Loads the open thread. It is marked as read only if the user is looking at it. */
export const loadThreadAsSeen = (): AppThunk<Promise<boolean>> => (dispatch, getState) => {
  const markRead = isLookedAt(getState());
  if (!markRead) hasUnseen = true;
  return dispatch(loadThreadPanel({ markRead }));
};

/**
 * Loads the open thread again, even while another view covers it, because closing that view doesn't reload the thread.
 */
export const reloadOpenThread = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  if (!selectThreadPanel(getState())) return;
  const isLoaded = await readLatest('open thread', getState, () => dispatch(loadThreadAsSeen()));
  if (!isLoaded) throw new Error('the open thread could not be read');
};

/**
 * Loads the open thread again, because changes may be missing. Called when the page begins to receive events about the
 * thread's room, or when the text of a new reply can't be loaded.
 */
export const reloadThreadAfterLoss =
  (roomId: string | number, failures = 0): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (String(selectThreadPanel(getState())?.roomId) !== String(roomId)) return;
    const stillSignedIn = whileSignedIn(getState);
    try {
      await dispatch(reloadOpenThread());
    } catch {
      const again = () => void dispatch(reloadThreadAfterLoss(roomId, failures + 1));
      if (stillSignedIn()) startSessionTimer(REREAD_TIMER, retryDelaySeconds(failures + 1) * 1000, again);
    }
  };

import { beginMessageLoad, endMessageLoad, hasChangedSince } from '../conversation/store/messageLoadOrder';
import { isBeingDeleted } from '../conversation/store/ownDeletions';
import { withPending } from '../conversation/store/pendingChanges';
import { log } from '../foundation/log/log';
import { messageAddress } from '../foundation/messageText/findMessageKeyByServerId';
import { nextRequestNumber } from '../foundation/session/ChangeLog';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { sleep } from '../foundation/utils/timing';
import { announce } from '../realtime/featureHooks';
import { toServerRefusal } from '../server/chatAdapters/failures';
import type { ThreadMessage } from '../server/chatAdapters/records';
import { toThreadMessage } from '../server/chatAdapters/threads';
import { eachOf, filledTextOrNull, isPayload, toWholeNumber, trimmedText } from '../server/chatAdapters/valueRules';
import { chatService } from '../server/chatService/chatService';
import { showSavedReplyNotice } from './replyDrafts';
import { selectThreadPanel } from './threadsSelectors';
import { findThreadMessage, type ThreadAiSummary, type ThreadPanel, threadsActions } from './threadsSlice';
import { updateThreadLine } from './updateThreadLine';

const PAGE = 50;
/** Milliseconds between two checks whether a running request has ended. */
const LOOK_MS = 100;

const toThreadMessages = (list: unknown, { chatId, roomId }: ThreadPanel): ThreadMessage[] =>
  eachOf(list, (message) => toThreadMessage(message, { teamId: roomId, isGroupChat: true, chatId }));

/**
 * Returns the ID of the first unread reply, above which the "new messages" line appears. `lastReadId` is null if the
 * user has read no reply yet. If `lastReadId` is undefined, there is no line.
 */
function firstUnreadReplyId(
  replies: readonly ThreadMessage[],
  lastReadId: unknown,
  userId: string | number,
): number | null {
  if (lastReadId === undefined) return null;
  const isUnread = ({ pending, serverId, userId: author }: ThreadMessage) =>
    !pending && serverId !== null && serverId > Number(lastReadId ?? 0) && String(author) !== String(userId);
  return replies.find(isUnread)?.serverId ?? null;
}

function toSummary(value: unknown): ThreadAiSummary | null {
  const text = isPayload(value) ? trimmedText(value.text) : '';
  return isPayload(value) && text ? { text, updatedAt: filledTextOrNull(value.updated_at) } : null;
}

/**
 * Loads the thread of a message. If the ID belongs to a reply, for example in a link or a quote, loads the thread that
 * contains the reply.
 */
async function readThread(token: string | null, roomId: number, messageId: number, markRead: boolean) {
  const options = { limit: PAGE, markRead };
  const response = await chatService.showThread(token, roomId, messageId, options);
  const parent: unknown = response?.parent;
  const rootId = isPayload(parent) && parent.in_thread === true ? toWholeNumber(parent.parent_message_id) : 0;
  return rootId > 0 && rootId !== messageId ? chatService.showThread(token, roomId, rootId, options) : response;
}

/**
 * Returns the messages of a response, without those that were deleted during the request. If a message was changed
 * during the request, returns the changed version.
 */
const currentMessages =
  (panel: ThreadPanel, told: readonly ThreadMessage[], loadNumber: number): AppThunk<ThreadMessage[]> =>
  (_dispatch, getState) => {
    const { roomId } = panel;
    const { deleted } = getState().messages;
    return told.flatMap((message) => {
      const { serverId } = message;
      const isGone = deleted.has(messageAddress({ teamId: roomId, serverId })) || isBeingDeleted(roomId, serverId);
      if (isGone) return [];
      const known = serverId ? findThreadMessage(selectThreadPanel(getState()), serverId) : undefined;
      return known && hasChangedSince(roomId, serverId, loadNumber) ? known : withPending(roomId, serverId, message);
    });
  };

/** The `nextRequestNumber` number of the request whose response is shown. Responses to earlier requests are ignored. */
let lastTaken = 0;

/**
 * Loads the newest replies of the open thread. Resolves to false when loading fails. If the thread was deleted,
 * resolves to true, because there is nothing to retry.
 */
export const loadThreadPanel =
  ({ markRead = true }: { markRead?: boolean } = {}): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const panel = selectThreadPanel(getState());
    if (!panel) return true;
    const { chatId, roomId, rootServerId: requestedId } = panel;
    const stillSignedIn = whileSignedIn(getState);
    const { sessionId, currentUserId } = getState().auth;
    dispatch(threadsActions.panelLoadStarted());
    const loadNumber = beginMessageLoad();
    const asked = nextRequestNumber();
    try {
      const response = await readThread(sessionId, roomId, requestedId, markRead);
      // Ignores this response, because the response to a later request has already arrived.
      if (!stillSignedIn() || asked < lastTaken) return true;
      const [root] = toThreadMessages([response?.parent], panel);
      if (!response || !root?.serverId) {
        dispatch(threadsActions.panelLoadFailed({ requestedId, error: null }));
        return false;
      }
      lastTaken = asked;
      const told = toThreadMessages(response.replies, panel);
      const replies = dispatch(currentMessages(panel, told, loadNumber));
      const replyCount = Math.max((response.reply_count ?? told.length) - (told.length - replies.length), 0);
      const shown = selectThreadPanel(getState());
      // If the user has followed or unfollowed the thread while it was loading, their choice is kept.
      const isFollowNewer = shown?.rootServerId === requestedId && shown.following !== panel.following;
      const following = isFollowNewer ? shown.following : response.following === true;
      dispatch(
        threadsActions.panelLoaded({
          requestedId,
          knownIds: panel.replies.flatMap(({ serverId }) => serverId ?? []),
          root: dispatch(currentMessages(panel, [root], loadNumber))[0] ?? root,
          replies,
          replyCount,
          hasMore: response.has_more === true,
          following,
          newLineServerId: following ? firstUnreadReplyId(replies, response.last_read_reply_id, currentUserId) : null,
          ...('summary' in response && { summary: toSummary(response.summary) }),
        }),
      );
      dispatch(
        updateThreadLine(chatId, root.serverId, (line) => ({
          replyCount,
          lastReplyAt: replies.at(-1)?.createdAt ?? line?.lastReplyAt ?? null,
          repliers: line?.repliers ?? [],
          following,
        })),
      );
      if (markRead) void dispatch(announce('threadRead', { roomId, rootId: root.serverId }));
      return true;
    } catch (failure) {
      log.warn('[threads/load]', failure);
      const { code, message: error } = toServerRefusal(failure);
      const isGone = code === 'message_not_found';
      if (!stillSignedIn()) return isGone;
      // If the thread no longer exists but is still shown, the event about its deletion was lost. The thread is then
      // closed here.
      const wasShown = selectThreadPanel(getState())?.status === 'ready';
      if (isGone && wasShown) {
        dispatch(showSavedReplyNotice(panel));
        dispatch(threadsActions.messageRemoved(requestedId));
      } else dispatch(threadsActions.panelLoadFailed({ requestedId, error }));
      return isGone;
    } finally {
      endMessageLoad(loadNumber);
    }
  };

export const loadOlderRepliesAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const panel = selectThreadPanel(getState());
  const beforeId = panel?.replies.find(({ pending, serverId }) => !pending && serverId)?.serverId;
  if (!panel?.hasMore || panel.loadingOlder || !beforeId) return;
  const { roomId, rootServerId } = panel;
  const stillSignedIn = whileSignedIn(getState);
  dispatch(threadsActions.olderLoadChanged({ rootServerId, loadingOlder: true }));
  const loadNumber = beginMessageLoad();
  try {
    const { sessionId } = getState().auth;
    const response = await chatService.showThread(sessionId, roomId, rootServerId, { beforeId, limit: PAGE });
    if (!stillSignedIn()) return;
    if (response) {
      const replies = dispatch(currentMessages(panel, toThreadMessages(response.replies, panel), loadNumber));
      dispatch(threadsActions.olderLoaded({ rootServerId, replies, hasMore: response.has_more === true }));
    }
  } catch (failure) {
    log.warn('[threads/older]', failure);
  } finally {
    endMessageLoad(loadNumber);
  }
  if (stillSignedIn()) dispatch(threadsActions.olderLoadChanged({ rootServerId, loadingOlder: false }));
};

/**
 * Loads older replies until the reply with this ID is among them. Loading only this reply would leave a gap in the
 * thread.
 */
export const loadRepliesBackTo =
  (serverId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const oldest = () => selectThreadPanel(getState())?.replies.find((reply) => reply.serverId)?.serverId ?? 0;
    const isWanted = () => selectThreadPanel(getState())?.highlightServerId === serverId;
    while (isWanted() && selectThreadPanel(getState())?.hasMore && oldest() > serverId) {
      // Waits for a request that is already running, for example because the user has scrolled up. Otherwise,
      // `loadOlderRepliesAsync` would do nothing.
      if (selectThreadPanel(getState())?.loadingOlder) {
        await sleep(LOOK_MS);
        continue;
      }
      const before = oldest();
      await dispatch(loadOlderRepliesAsync());
      // Stops if no reply was added, because the request has failed.
      if (oldest() === before) return;
    }
  };

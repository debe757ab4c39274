import { findMessageByServerId } from '../conversation/store/findMessageByServerId';
import { wasOpenedBehindDialog } from '../foundation/inputGuard/openedFromOutside';
import type { AppThunk, RootState } from '../foundation/store/store';
import { numberOrNull } from '../server/chatAdapters/valueRules';
import { loadRepliesBackTo, loadThreadPanel } from './loadThreadPanel';
import { loadThreadAsSeen } from './threadEvents';
import { toThreadRecord } from './threadMessages';
import { threadsActions } from './threadsSlice';

type Id = string | number;

interface ThreadTarget {
  chatId: string;
  roomId: Id | null | undefined;
  messageServerId: Id | null | undefined;
  /** ID of a reply to scroll to. */
  highlightServerId?: Id | null;
}

/**
 * Returns the part of a thread that is already in the store, so that it can be shown while the thread is loading. Null
 * when the message isn't loaded, or is itself a reply.
 */
function knownThread(state: RootState, roomId: number, serverId: number) {
  const root = findMessageByServerId(state, roomId, serverId);
  if (!root || root.inThread) return null;
  const { replyCount = 0, following = false } = root.thread ?? {};
  const isOwn = String(root.userId) === String(state.auth.currentUserId);
  return { root: toThreadRecord(root, isOwn), replyCount, following };
}

export const openThreadPanel =
  ({ chatId, roomId: room, messageServerId, highlightServerId }: ThreadTarget): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const roomId = numberOrNull(room);
    const rootServerId = numberOrNull(messageServerId);
    if (!roomId || !rootServerId) return;
    const place = { chatId, roomId, rootServerId, highlightServerId: numberOrNull(highlightServerId) };
    dispatch(threadsActions.panelOpened({ ...place, ...knownThread(getState(), roomId, rootServerId) }));
    await dispatch(wasOpenedBehindDialog() ? loadThreadAsSeen() : loadThreadPanel());
    if (place.highlightServerId) await dispatch(loadRepliesBackTo(place.highlightServerId));
  };

export const closeThreadPanel = () => threadsActions.panelClosed();

/** Sets whether the next reply is also sent to the channel. */
export const setThreadAlsoSend = (alsoSend: boolean) => threadsActions.alsoSendChanged(alsoSend);

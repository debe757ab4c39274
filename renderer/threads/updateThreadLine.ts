import { updateMessage } from '../conversation/store/messageUpdates';
import { findMessageKeyByServerId } from '../foundation/messageText/findMessageKeyByServerId';
import type { AppThunk } from '../foundation/store/store';
import type { ThreadSummary } from '../server/chatAdapters/records';

type Line = ThreadSummary | null;

/**
 * Updates the line with the number of replies below a message in the conversation. Does nothing if the message isn't
 * loaded.
 */
export const updateThreadLine =
  (chatId: string, rootServerId: number, change: (line: Line) => ThreadSummary): AppThunk =>
  (dispatch, getState) => {
    const id = rootServerId ? findMessageKeyByServerId(getState(), chatId, rootServerId) : null;
    const root = getState().messages.byId.get(id);
    if (id && root) dispatch(updateMessage({ id, thread: change(root.thread) }));
  };

export const emptyThreadLine: ThreadSummary = { replyCount: 0, lastReplyAt: null, repliers: [], following: false };

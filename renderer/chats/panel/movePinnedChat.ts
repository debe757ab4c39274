import type { AppThunk } from '../../foundation/store/store';
import { setIsLockPinnedChats, swapPinnedChatIds } from '../lifecycle/chatUpdates';
import { savePinnedOrder } from '../store/storedChatChoices';

export interface PinnedMove {
  chatId: string;
  /** The visible pinned chats, in their order after the move. */
  shownIds: readonly string[];
  isDown: boolean;
}

/**
 * Returns the new index of a moved chat among all pinned chats. The visible order isn't enough for this, because some
 * pinned chats can be hidden. Null when the chat can't be moved.
 */
export function pinnedPlace(pinnedIds: readonly string[], { chatId, shownIds, isDown }: PinnedMove): number | null {
  const others = pinnedIds.filter((id) => id !== chatId);
  const at = shownIds.indexOf(chatId);
  if (at < 0 || others.length === pinnedIds.length) return null;
  const before = others.indexOf(shownIds[at - 1] ?? '');
  const after = others.indexOf(shownIds[at + 1] ?? '');
  if (isDown && before >= 0) return before + 1;
  if (after >= 0) return after;
  return before >= 0 ? before + 1 : null;
}

export const movePinnedChat =
  (move: PinnedMove): AppThunk =>
  (dispatch, getState) => {
    const { pinnedChatIds } = getState().chats;
    const place = pinnedPlace(pinnedChatIds, move);
    if (place === null) return;
    dispatch(swapPinnedChatIds(pinnedChatIds.indexOf(move.chatId), place));
    savePinnedOrder(getState().auth.currentUserId, getState().chats.pinnedChatIds);
  };

/** Locks or unlocks the order of the pinned chats. New messages don't change a locked order. */
export const lockPinnedChats =
  (isLocked: boolean): AppThunk =>
  (dispatch, getState) => {
    dispatch(setIsLockPinnedChats(isLocked));
    if (isLocked) savePinnedOrder(getState().auth.currentUserId, getState().chats.pinnedChatIds);
  };

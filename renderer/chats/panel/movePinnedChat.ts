import type { AppThunk } from '../../foundation/store/store';
import { swapPinnedChatIds } from '../lifecycle/chatUpdates';

export interface PinnedMove {
  chatId: string;
  /** The rows as they stand after the move. */
  shownIds: readonly string[];
  isDown: boolean;
}

/** The place of a moved chat among all pinned ones, of which some may have no row: it goes beside the row next to it. */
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
    if (place !== null) dispatch(swapPinnedChatIds(pinnedChatIds.indexOf(move.chatId), place));
  };

/*
 * Opens and closes the panel of pinned messages and leads from a row to its message in the
 * conversation. Opening shows the panel first and then loads the list, so the user sees a
 * placeholder or the earlier list meanwhile.
 */
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import type { PinnedItem } from '../../server/chatAdapters/records';
import { numberOrNull } from '../../server/chatAdapters/valueRules';
import { openChatTargetAsync } from '../links/openChatLinks';
import { loadRoomPins } from './loadRoomPins';
import { pinsActions } from './pinsSlice';

interface PinsPlace {
  chatId: string;
  roomId: string | number | null | undefined;
}

export const openPinsPanel =
  ({ chatId, roomId: room }: PinsPlace): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const roomId = numberOrNull(room);
    if (!chatId || !roomId) return;
    dispatch(pinsActions.panelOpened({ chatId, roomId }));
    // Loads even a list that is up to date, unlike `ensureRoomPins`.
    await dispatch(loadRoomPins(roomId));
  };

export const closePinsPanel = () => pinsActions.panelClosed();

export const openPinnedMessage =
  ({ roomId, serverId }: PinnedItem): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const isOpened = await dispatch(openChatTargetAsync({ roomId, messageId: serverId }));
    if (!isOpened) showToast('ask_ai_citation_room_unavailable', 'error');
  };

import type { AppThunk } from '../foundation/store/store';
import { navigationSliceActions } from '../navigation/navigationSlice';
import { numberOrNull } from '../server/chatAdapters/valueRules';
import { loadThreadPanel } from './loadThreadPanel';
import { threadsActions } from './threadsSlice';

type Id = string | number;

interface ThreadTarget {
  chatId: string;
  roomId: Id | null | undefined;
  messageServerId: Id | null | undefined;
  /** A reply to bring into view. */
  highlightServerId?: Id | null;
}

export const openThreadPanel =
  ({ chatId, roomId: room, messageServerId, highlightServerId }: ThreadTarget): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const roomId = numberOrNull(room);
    const rootServerId = numberOrNull(messageServerId);
    if (!roomId || !rootServerId) return;
    dispatch(navigationSliceActions.setTeamInfoPanelVisible(false));
    const highlighted = numberOrNull(highlightServerId);
    dispatch(threadsActions.panelOpened({ chatId, roomId, rootServerId, highlightServerId: highlighted }));
    await dispatch(loadThreadPanel());
  };

export const closeThreadPanel = () => threadsActions.panelClosed();

/*
 * Feeds the pinned bar from the store for the selected chat. The chat leads to its room, the room
 * to its pins and to the names used for mentions, and a click opens or closes the panel. The pins
 * are requested when the room changes and again after an outage.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { afterPaint } from '../../../foundation/afterPaint';
import { withErrorHandler } from '../../../foundation/controls/withErrorHandler';
import { useRetryAfterOutage } from '../../../foundation/session/useRetryAfterOutage';
import type { AppDispatch, RootState } from '../../../foundation/store/store';
import { selectMemberNamer } from '../../../realtime/state/selectMemberNamer';
import { MentionNamerContext } from '../../body/markdown/MentionNamerContext';
import { ensureRoomPins } from '../../pins/loadRoomPins';
import { closePinsPanel, openPinsPanel } from '../../pins/pinsPanel';
import { isPinsPanelVisible, selectPinsPanel, selectRoomPins } from '../../pins/pinsSlice';
import { PinnedBar } from './PinnedBar';

export const PinnedBarContainer = withErrorHandler(function SelectedChatPinnedBar() {
  const dispatch = useDispatch<AppDispatch>();
  const chatId = useSelector(({ navigation }: RootState) => navigation.selectedChatId);
  const roomId = useSelector(({ chats }: RootState) => chats.byId.get(chatId)?.teamId ?? null);
  const { count, items } = useSelector((state: RootState) => selectRoomPins(state, roomId));
  const mentionNamer = useSelector((state: RootState) => selectMemberNamer(state, roomId));
  // The panel may be open for another chat, so its chat is compared too.
  const panelOpen = useSelector(
    (state: RootState) => isPinsPanelVisible(state) && selectPinsPanel(state)?.chatId === chatId,
  );
  useEffect(() => {
    if (!roomId) return;
    // The load waits until after the paint, so that it doesn't delay showing the chat. The
    // returned function serves as the effect's cleanup when the room changes.
    return afterPaint(() => void dispatch(ensureRoomPins(roomId)));
  }, [dispatch, roomId]);
  useRetryAfterOutage(() => void dispatch(ensureRoomPins(roomId)));
  // Stands below all hooks, because React needs the same hooks at each render.
  if (!roomId) return null;
  return (
    <MentionNamerContext value={mentionNamer}>
      <PinnedBar
        count={count}
        latest={items[0] ?? null}
        panelOpen={panelOpen}
        onToggle={() => dispatch(panelOpen ? closePinsPanel() : openPinsPanel({ chatId, roomId }))}
      />
    </MentionNamerContext>
  );
});

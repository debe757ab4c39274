/*
 * Connects the panel of pinned messages to the store. The room comes from the panel state in the
 * pins slice, and that room ID selects the list and the names for mentions. Each callback
 * dispatches an action or a thunk, and its result comes back through the selectors, so nothing is
 * kept here.
 */
import { useDispatch, useSelector } from 'react-redux';
import { selectCurrentUserId, selectDomain } from '../../auth/authSelectors';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { selectMemberNamer } from '../../realtime/state/selectMemberNamer';
import { MentionNamerContext } from '../body/markdown/MentionNamerContext';
import { openAddress } from '../links/useOpenUrl';
import { loadRoomPins } from './loadRoomPins';
import { PinnedMessagesPanel } from './PinnedMessagesPanel';
import { togglePinAsync } from './pinMessages';
import { closePinsPanel, openPinnedMessage } from './pinsPanel';
import { selectPinsPanel, selectRoomPins } from './pinsSlice';

/** Shows the pinned messages of the open room. Renders nothing while this panel is closed. */
export function PinnedPanelContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const panel = useSelector(selectPinsPanel);
  const roomId = panel?.roomId;
  const pins = useSelector((state: RootState) => selectRoomPins(state, roomId));
  // Holds server IDs without their rooms, so the panel looks up its own rows in it.
  const busy = useSelector((state: RootState) => state.pins.busy);
  // A chat that is not in the store gives false, which hides the right to unpin until the chat is
  // known.
  const canUnpin = useSelector(({ chats }: RootState) => chats.byId.get(panel?.chatId)?.canPin === true);
  const mentionNamer = useSelector((state: RootState) => selectMemberNamer(state, roomId));
  const currentUserId = useSelector(selectCurrentUserId);
  const domain = useSelector(selectDomain);
  // This return must stay below the hooks, because React needs the same hooks in the same order on
  // each render.
  if (!roomId) return null;
  return (
    <MentionNamerContext value={mentionNamer}>
      <PinnedMessagesPanel
        key={roomId}
        pins={pins}
        busy={busy}
        canUnpin={canUnpin}
        currentUserId={currentUserId}
        domain={domain}
        onOpenLink={(address) => dispatch(openAddress(address))}
        onOpen={(item) => dispatch(openPinnedMessage(item))}
        onUnpin={({ serverId }) => dispatch(togglePinAsync({ roomId, serverId, pin: false }))}
        onRetry={() => dispatch(loadRoomPins(roomId))}
        onClose={() => dispatch(closePinsPanel())}
      />
    </MentionNamerContext>
  );
}

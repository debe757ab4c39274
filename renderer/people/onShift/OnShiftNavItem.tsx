import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { Chat } from '../../server/chatAdapters/records';
import { HeaderPill } from '../rows/HeaderPill';
import { onShiftCountLabel } from './onShiftLabels';
import { isOnShiftPanelVisible } from './onShiftSelectors';
import { closeOnShiftPanel, openOnShiftPanel, watchRoomOnShift } from './roomRosters';

export const ON_SHIFT_PANEL_ID = 'on-shift-panel';

/** Kinds of rooms that show the number of people on shift even when it is 0. */
const WORKED_IN = ['location', 'shift'];

/**
 * Returns the number of people on shift. Null when the header doesn't show it, for example because the user can't see
 * the members.
 */
function shownCount({ isGroupChat, canSeeMembers, onShiftCount, orgSource }: Chat): number | null {
  if (!isGroupChat || canSeeMembers === false || onShiftCount == null) return null;
  return onShiftCount > 0 || WORKED_IN.includes(orgSource ?? '') ? Math.max(onShiftCount, 0) : null;
}

/** Shows how many members of the room are on shift. A click opens the list next to the conversation. */
export function OnShiftNavItem({ chat }: { chat: Chat }) {
  const { id: chatId, teamId: roomId } = chat;
  const dispatch = useDispatch<AppDispatch>();
  const isOpen = useSelector((state: RootState) => isOnShiftPanelVisible(state));
  const count = shownCount(chat);
  const isShown = count !== null && roomId !== null;
  useEffect(() => (isShown ? dispatch(watchRoomOnShift(roomId)) : undefined), [dispatch, isShown, roomId]);
  if (!isShown) return null;
  return (
    <HeaderPill
      isNone={count === 0}
      shortText={String(count)}
      title={translator.__('chat_on_shift_who')}
      aria-expanded={isOpen}
      aria-controls={isOpen ? ON_SHIFT_PANEL_ID : undefined}
      data-testid="on-shift-pill"
      onClick={() => dispatch(isOpen ? closeOnShiftPanel() : openOnShiftPanel({ chatId, roomId }))}
    >
      {onShiftCountLabel(count)}
    </HeaderPill>
  );
}

import { selectCurrentUserId } from '../../auth/authSelectors';
import { selectGroupMemberLimit } from '../../channels/channelsSelectors';
import type { RootState } from '../../foundation/store/store';
import { canShowSidePanel } from '../../navigation/canShowSidePanel';
import type { OnShiftSource } from './onShiftSlice';

export const selectOnShiftPanel = ({ onShift }: RootState) => onShift.panel;

/** A panel that something covers stays open behind it. */
export const isOnShiftPanelVisible = (state: RootState): boolean =>
  state.onShift.panel !== null && canShowSidePanel(state, state.onShift.panel.chatId);

/** How the start of a chat stands for the screen that asked for it. */
export function selectOnShiftChatStart({ onShift }: RootState, source: OnShiftSource) {
  const { start } = onShift;
  const isOwn = start.source === source;
  return { isStarting: isOwn && start.busy, startError: isOwn ? start.error : null };
}

/** What decides how the person may write to people on shift. */
export function selectOnShiftRights(state: RootState) {
  const { conf } = state.auth;
  return {
    meId: Number(selectCurrentUserId(state)),
    groupLimit: selectGroupMemberLimit(state),
    dmsAllowed: conf.AllowPrivateChats !== false,
    groupsAllowed: conf.GroupChatsEnabled !== false,
  };
}

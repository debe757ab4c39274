import { selectCurrentUserId } from '../../auth/authSelectors';
import { selectGroupMemberLimit } from '../../channels/channelsSelectors';
import type { RootState } from '../../foundation/store/store';
import { canShowSidePanel } from '../../navigation/canShowSidePanel';
import type { OnShiftSource } from './onShiftSlice';

export const selectOnShiftPanel = ({ onShift }: RootState) => onShift.panel;

export const isOnShiftPanelVisible = (state: RootState): boolean =>
  state.onShift.panel !== null && canShowSidePanel(state, state.onShift.panel.chatId);

/** Returns whether the view in `source` is starting a chat with people on shift, and the error if that has failed. */
export function selectOnShiftChatStart({ onShift }: RootState, source: OnShiftSource) {
  const { start } = onShift;
  const isOwn = start.source === source;
  return { isStarting: isOwn && start.busy, startError: isOwn ? start.error : null };
}

/** Returns the settings and limits that `onShiftDecision` needs. */
export function selectOnShiftRights(state: RootState) {
  const { conf } = state.auth;
  return {
    meId: Number(selectCurrentUserId(state)),
    groupLimit: selectGroupMemberLimit(state),
    dmsAllowed: conf.AllowPrivateChats !== false,
    groupsAllowed: conf.GroupChatsEnabled !== false,
  };
}

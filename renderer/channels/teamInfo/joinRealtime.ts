/*
 * Applies push events about room membership to the member list of the info panel. Events that name
 * a user change the stored list directly, but only if their room is the one shown, while the
 * others ask for the list to be loaded again.
 */
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { onRealtime } from '../../realtime/featureHooks';
import { applyMemberRoleChange, removeMemberFromRosterLocal } from './changeRoomMembers';
import { refreshTeamInfoMembers, reloadMembersIfLoading } from './loadRoomMembers';

/**
 * An event may carry the room ID as text, so "5" has to become 5 before it can equal the stored
 * `teamId`.
 */
const isShown = (getState: () => RootState, roomId: string | number) => getState().teamInfo.teamId === Number(roomId);

onRealtime('memberRemoved', ({ roomId, userId }) => (dispatch: AppDispatch, getState: () => RootState) => {
  if (isShown(getState, roomId)) dispatch(removeMemberFromRosterLocal(userId));
});
onRealtime('memberRoleChanged', ({ roomId, userId, role }) => (dispatch: AppDispatch, getState: () => RootState) => {
  if (!isShown(getState, roomId)) return;
  dispatch(applyMemberRoleChange(userId, role));
  // A response still on its way may hold the old role, and it would replace the whole list,
  // including the role set above.
  dispatch(reloadMembersIfLoading());
});
onRealtime('roomMembersChanged', ({ roomId }) => refreshTeamInfoMembers(roomId));
onRealtime('othersStale', () => (dispatch: AppDispatch, getState: () => RootState) => {
  // `teamId` is null while no room is selected, and then nothing is loaded.
  dispatch(refreshTeamInfoMembers(getState().teamInfo.teamId));
});

import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showFailure } from '../../people/showFailure';
import { leaveTeamAsync } from '../../people/teams/leaveTeams';
import { updateTeamData } from '../../people/teams/teamDataSlice';
import { chatService } from '../../server/chatService/chatService';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { getMembersListAsync, reloadMembersIfLoading } from './loadRoomMembers';
import { type MemberEntry, teamInfoActions } from './teamInfoSlice';

type Id = string | number;

interface Change {
  personId: Id;
  roomId: Id | null;
  /** Name of the change in log messages. */
  name: string;
  send: (token: string | null, roomId: Id, memberId: number) => Promise<unknown>;
  taken: (personId: number) => AppThunk<unknown>;
  /** True when the server's current list of members shows that the change was made. */
  isMade: (member: MemberEntry | undefined) => boolean;
}

/** Removes a member or changes their role. The list is updated only after the server has confirmed the change. */
const changeMember =
  ({ personId, roomId, name, send, taken, isMade }: Change): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { auth } = getState();
    const isShown = () => getState().teamInfo.teamId === Number(roomId);
    const findMember = () => getState().teamInfo.members.list.find(({ id }) => id === Number(personId));
    const member = isShown() ? findMember() : undefined;
    if (!member?.memberId || !roomId) {
      log.error(`[TeamInfoPanel Action]: ${name} — no membership id for user ${personId}`);
      return;
    }
    const stillSignedIn = whileSignedIn(getState);
    dispatch(teamInfoActions.memberChanging({ id: member.id, isChanging: true }));
    try {
      await send(auth.sessionId, roomId, member.memberId);
      if (stillSignedIn() && isShown()) await dispatch(taken(member.id));
    } catch (failure) {
      log.error(`[TeamInfoPanel Action]: ${name}`, (failure as Error)?.stack ?? failure);
      if (!isRefused(failure) && isShown()) {
        // The response may have been lost after the server had made the change. So the members are loaded again, and an
        // error is shown only if the change is missing.
        await dispatch(getMembersListAsync());
        if (isShown() && isMade(findMember())) return;
      }
      if (stillSignedIn()) dispatch(showFailure(failure, `[team info panel action ${name}]`));
    } finally {
      dispatch(teamInfoActions.memberChanging({ id: member.id, isChanging: false }));
    }
  };

/**
 * Removes a member from the visible list and from the number of members. Does nothing if the member was already
 * removed, for example by an event.
 */
export const removeMemberFromRosterLocal =
  (personId: Id): AppThunk =>
  (dispatch, getState) => {
    const { members, teamId } = getState().teamInfo;
    const id = Number(personId);
    dispatch(reloadMembersIfLoading());
    if (!teamId || !members.list.some((member) => member.id === id)) return;
    dispatch(teamInfoActions.memberRemoved(id));
    dispatch(updateTeamData({ id: teamId, memberCount: getState().teamInfo.members.count }));
  };

export const removeMemberAsync =
  (personId: Id): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    const { auth, teamInfo } = getState();
    const chat = findChatByRoomId(getState(), teamInfo.teamId);
    // Admins can remove themselves, which means leaving the room.
    const isSelf = Number(personId) === Number(auth.currentUserId);
    if (isSelf && chat?.teamId) return dispatch(leaveTeamAsync(chat.id, chat.teamId));
    return dispatch(
      changeMember({
        personId,
        roomId: teamInfo.teamId,
        name: 'removeMemberAsync',
        send: chatService.removeMember,
        taken: removeMemberFromRosterLocal,
        isMade: (member) => member === undefined,
      }),
    );
  };

const changeRole = (personId: Id, roomId: Id, name: string, role: 'admin' | 'member') =>
  changeMember({
    personId,
    roomId,
    name,
    send: (token, room, memberId) => chatService.updateMember(token, room, memberId, { role }),
    taken: () => getMembersListAsync(),
    isMade: (member) => member?.userRole === (role === 'admin' ? 'G' : 'B'),
  });

export const makeAdminAsync = (personId: Id, roomId: Id) => changeRole(personId, roomId, 'makeAdminAsync', 'admin');
export const removeAdminAsync = (personId: Id, roomId: Id) =>
  changeRole(personId, roomId, 'removeAdminAsync', 'member');

/** Updates the role of a member in the visible list. */
export const applyMemberRoleChange = (personId: Id, role: 'admin' | 'member') =>
  teamInfoActions.memberRoleChanged({ id: Number(personId), userRole: role === 'admin' ? 'G' : 'B' });

import { log } from '../../foundation/log/log';
import { readLatest, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { isDefaultPhoto } from '../../foundation/utils/isDefaultPhoto';
import { addUsers } from '../../people/addUpdatePeopleData';
import { updateTeamData } from '../../people/teams/teamDataSlice';
import { toPersonRecord } from '../../people/toPersonRecord';
import type { Person } from '../../server/chatAdapters/records';
import { toMember } from '../../server/chatAdapters/toMember';
import { eachOf, isPayload } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { requireResponse } from '../../server/requireResponse';
import { type MemberEntry, type MemberRole, teamInfoActions } from './teamInfoSlice';

/**
 * Converts a membership from the server's response. Null when the membership contains no user, because it could not be
 * shown.
 */
function toShownMember(value: unknown): { person: Person; memberId: number; isAdmin: boolean } | null {
  const user = isPayload(value) && isPayload(value.user) ? value.user : {};
  const member = isPayload(value) ? toMember({ ...value, user: { ...user, id: user.id ?? value.user_id } }) : null;
  if (member?.id) return { person: member, memberId: member.memberId ?? 0, isAdmin: member.role === 'admin' };
  log.error('[team info panel Actions updatePeopleData]: Nan User_id');
  return null;
}

/**
 * Adds a member's data from the server to the person's record. A known online state is kept, because push events report
 * it more reliably.
 */
function withMember({ peopleData }: RootState, person: Person): Person {
  const known = peopleData.peopleById.get(person.id) ?? toPersonRecord(person);
  const { name, photo, onlineState } = person;
  return {
    ...known,
    name,
    photo,
    imageUrl: photo,
    hasDefaultImage: isDefaultPhoto(photo),
    email: person.email ?? known.email,
    onlineState: known.onlineState ?? onlineState,
  };
}

const takeMembers =
  (roomId: number, response: unknown): AppThunk =>
  (dispatch, getState) => {
    const state = getState();
    const { creatorId } = state.teamData.teamById.get(roomId) ?? {};
    const members = eachOf(response, toShownMember);
    const roleOf = (id: number, isAdmin: boolean): MemberRole => (id === creatorId ? 'C' : isAdmin ? 'G' : 'B');
    const entries = members.map(
      ({ person: { id, email }, memberId, isAdmin }): MemberEntry => ({
        id,
        memberId,
        userRole: roleOf(id, isAdmin),
        email,
      }),
    );
    dispatch(addUsers(Object.fromEntries(members.map(({ person }) => [person.id, withMember(state, person)]))));
    dispatch(teamInfoActions.membersLoaded(entries));
    dispatch(updateTeamData({ id: roomId, memberCount: entries.length }));
  };

/**
 * Loads the members of the room in the info panel. If a request is already running, they are loaded once more
 * afterwards, because its response may be outdated.
 */
export const getMembersListAsync =
  (loadMore = false): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { teamId, members } = getState().teamInfo;
    if (!teamId || (loadMore && (members.stopPagination || members.onProgress))) return;
    const stillSignedIn = whileSignedIn(getState);
    const isShown = () => stillSignedIn() && getState().teamInfo.teamId === teamId;
    dispatch(teamInfoActions.loadStarted('members'));
    let hasFailed = false;
    try {
      await readLatest(`members of ${teamId}`, getState, async () => {
        const response = requireResponse(await chatService.listMembers(getState().auth.sessionId, teamId));
        if (isShown()) dispatch(takeMembers(teamId, response));
      });
    } catch (failure) {
      hasFailed = true;
      if (isShown()) dispatch(handleCommonErr(failure, '[team info panel action getMembersListAsync]'));
    }
    if (isShown()) dispatch(teamInfoActions.loadEnded({ type: 'members', hasFailed }));
  };

/**
 * Called when a member has changed. If the members are being loaded at that moment, loads them again, because the
 * response may be outdated.
 */
export const reloadMembersIfLoading = (): AppThunk => (dispatch, getState) => {
  if (getState().teamInfo.members.onProgress) void dispatch(getMembersListAsync());
};

/** Loads the members in the info panel again, for example after somebody has joined or left the room. */
export const refreshTeamInfoMembers =
  (roomId: string | number | null): AppThunk =>
  (dispatch, getState) => {
    const { navigation, teamInfo } = getState();
    const isShown = navigation.showTeamInfoPanel && teamInfo.typeOfPanel === 'members';
    if (isShown && roomId && teamInfo.teamId === Number(roomId)) void dispatch(getMembersListAsync());
  };

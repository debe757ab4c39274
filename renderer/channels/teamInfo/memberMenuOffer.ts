import type { Person } from '../../server/chatAdapters/records';
import type { MemberEntry, MemberRole } from './teamInfoSlice';

interface MenuQuestion {
  me: Partial<Pick<Person, 'id' | 'type' | 'isRestricted'>> | undefined;
  /** Undefined when the user is not a member of the room. */
  myRole: MemberRole | undefined;
  them: Partial<Pick<Person, 'type' | 'subType'>> | undefined;
  member: Pick<MemberEntry, 'id' | 'userRole'>;
  /**
   * True for a group or channel, where every admin can manage members. In other rooms, the creator can remove members,
   * and nobody can change roles.
   */
  isTeamRoom: boolean;
}

/** Returns what the user may do with a member of a room. */
export function memberMenuOffer({ me, myRole, them, member, isTeamRoom }: MenuQuestion) {
  const amRestricted = me?.isRestricted === true;
  const areRestricted = them?.type === 'B' && them.subType === 'R';
  const isRoomAdmin = myRole === 'C' || myRole === 'G';
  const isManager = me?.type === 'S' || isRoomAdmin;
  const isOfCompany = them?.type === 'G' || them?.type === 'S';
  const mayManage = isTeamRoom && isManager && !isOfCompany && member.id !== me?.id;
  const mayRemove = isTeamRoom ? isRoomAdmin : myRole === 'C';
  return {
    makeAdmin: mayManage && member.userRole === 'B' && !areRestricted,
    removeAdmin: mayManage && member.userRole === 'G' && !amRestricted,
    remove: mayRemove && member.userRole !== 'C' && !amRestricted,
  };
}

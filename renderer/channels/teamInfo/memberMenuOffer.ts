import type { Person } from '../../server/chatAdapters/records';
import type { MemberEntry, MemberRole } from './teamInfoSlice';

interface MenuQuestion {
  me: Partial<Pick<Person, 'id' | 'type' | 'isRestricted'>> | undefined;
  /** None for somebody who isn't in the room. */
  myRole: MemberRole | undefined;
  them: Partial<Pick<Person, 'type' | 'subType'>> | undefined;
  member: Pick<MemberEntry, 'id' | 'userRole'>;
  /** A group or channel, whose admins manage it together; anything else belongs to its creator. */
  isTeamRoom: boolean;
}

/** What the person may do about a member of a room. */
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

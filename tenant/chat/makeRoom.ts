/*
 * Creates rooms and memberships in the company's memory. makeRoom registers the room in
 * company.rooms and then hands its people one by one to addMember, which stores a membership in
 * room.members. Ids for rooms come from company.nextId, while memberships have a counter of their
 * own.
 */
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Membership, Person, Room } from '../company/records';

/**
 * Leaves out the fields that makeRoom fills itself, so a draft can't replace them.
 */
export type RoomDraft = Pick<Room, 'kind'> & Partial<Omit<Room, 'id' | 'kind' | 'members' | 'messages' | 'createdBy'>>;

/** Membership ids are much higher than person ids, so that a client that confuses them fails. */
const membershipIds = perCompany(() => ({ last: 1_000_000_000 }));

function nextMembershipId(company: Company): number {
  const ids = membershipIds(company);
  ids.last += 1;
  return ids.last;
}

/**
 * Adding a person who is already a member replaces their membership, including pin, mute and read
 * position. The read position starts at the newest message, or at 0 in an empty room.
 */
export function addMember(company: Company, room: Room, person: Person, admin = false): Membership {
  const membership: Membership = {
    id: nextMembershipId(company),
    person,
    admin,
    joinedAt: company.now(),
    lastReadId: room.messages.at(-1)?.id ?? 0,
    pinnedAt: null,
    muted: null,
    notifyLevel: null,
  };
  room.members.set(person.id, membership);
  return membership;
}

/** Creates a room without notifying anyone. The first person is its creator. */
export function makeRoom(company: Company, people: [Person, ...Person[]], draft: RoomDraft): Room {
  const [creator] = people;
  // The draft is spread last and wins over the defaults. Its `permissions` replace the whole
  // object and are not merged with it.
  const room: Room = {
    id: company.nextId(),
    noteToSelf: false,
    name: null,
    topic: null,
    look: null,
    isPublic: false,
    followsGroup: false,
    hasProactiveHelp: false,
    archivedAt: null,
    deleted: null,
    createdAt: company.now(),
    createdBy: creator,
    permissions: {
      other_member_invite: 'Y',
      can_view_member: 'B',
      im_permission: 'B',
      important_msg_sender: 'B',
      thread_replies: 'B',
    },
    members: new Map(),
    messages: [],
    ...draft,
  };
  company.rooms.set(room.id, room);
  // Nobody is admin in a direct room. In other rooms, the creator is.
  for (const person of people) addMember(company, room, person, room.kind !== 'direct' && person === creator);
  return room;
}

/*
 * Builds a table of named events that change the mock company directly, as if other people or
 * devices had acted, or that disturb the connection of the clients. Each call picks its rooms,
 * people and texts through `chance`, and does nothing when the pick doesn't fit. Events share the
 * live `rooms` array, the tenant and the failure queue of the network, so one event shapes what
 * later ones find.
 */
import { acknowledge, deleteMessage, editMessage, sendMessage } from '../../../tenant/chat/changeMessages';
import { changeRoom, deleteRoom, openRoom, removeMember } from '../../../tenant/chat/changeRooms';
import { notifyMembers, notifyPerson, notifyRoom } from '../../../tenant/chat/events';
import { replyFields } from '../../../tenant/chat/makeMessage';
import { addMember } from '../../../tenant/chat/makeRoom';
import type { Message, Person, Room } from '../../../tenant/company/records';
import type { Chance } from '../../../tenant/demoData/chance';
import type { MemoryTenant } from '../../../tenant/testing/memoryTenant';
import type { TestNetwork } from './testNetwork';
import type { ReadMarks } from './testReadMarks';

/**
 * These objects are used in place, not copied: events push to `rooms` and replace
 * `network.failures`, and the owner of the scene sees both.
 */
interface Scene {
  chance: Chance;
  tenant: MemoryTenant;
  /** The rooms of the company. An event can add one. */
  rooms: Room[];
  people: Person[];
  marks: ReadMarks;
  network: TestNetwork;
}

/**
 * Returns the actions of other users and devices, and the network failures. The keys are logged. Words in them, such as
 * "deletes", show which actions can close a chat.
 */
export function eventsOf({ chance, tenant, rooms, people, marks, network }: Scene): Record<string, () => unknown> {
  const { company } = tenant;
  const below = (limit: number) => chance.below(limit);
  const pick = <Item>(items: readonly Item[]): Item => chance.pick(items);
  const write = (room: Room, author: Person, text: string, ask: Message['ask'] = null) => {
    // Lets callers combine any room with any person: a non-member or a deleted room simply means
    // that nothing is written or recorded.
    if (!room.members.has(author.id) || room.deleted) return;
    sendMessage(company, room, author, { text, ask });
    marks.recordWritten(author, room);
  };
  return {
    'somebody writes': () => write(pick(rooms), pick(people), `Hello ${below(1000)}`),
    'somebody writes more'() {
      const room = pick(rooms);
      // The room stays the same, but each round picks its author anew. Rounds with a non-member
      // write nothing.
      for (let left = below(4); left > 0; left -= 1) write(room, pick(people), `More ${below(1000)}`);
    },
    'somebody mentions the other'() {
      // `toReversed` returns a copy, so swapping the roles leaves the order of `people` alone.
      const [one, other] = chance.next() < 0.5 ? people : people.toReversed();
      if (one && other) write(pick(rooms), one, `@[${other.name}](mention:${other.id}) look`);
    },
    'somebody replies in a thread'() {
      // Takes the first message without a parent, so replies gather in one thread per channel
      // while that message exists.
      const root = pick(rooms.filter(({ kind }) => kind === 'channel')).messages.find(({ parent }) => !parent);
      const author = pick(people);
      if (root?.room.members.has(author.id)) {
        // Bypasses `write`, so a reply in a thread doesn't end an earlier "mark as unread" in
        // `marks`.
        sendMessage(company, root.room, author, { text: `Reply ${below(1000)}`, ...replyFields(root) });
      }
    },
    'somebody edits'() {
      const message = pick(rooms).messages.findLast(({ threadOnly }) => !threadOnly);
      const person = pick(people);
      const start = chance.next() < 0.3 ? `@[${person.name}](mention:${person.id})` : 'Edited';
      if (message) editMessage(company, message, `${start} ${below(1000)}`);
    },
    'somebody deletes'() {
      // Messages with replies are passed over, so this event doesn't take the root from a thread.
      const message = pick(rooms).messages.findLast(({ threadOnly, replies }) => !threadOnly && replies.length === 0);
      if (message) deleteMessage(company, message);
    },
    'somebody renames': () => changeRoom(company, pick(rooms.slice(0, 2)), { name: `name-${below(1000)}` }),
    'somebody changes who may write': () =>
      changeRoom(company, pick(rooms), { im_permission: pick(['B', 'G']) } as never),
    'somebody archives or reopens'() {
      const room = pick(rooms.slice(0, 2));
      // Toggles the field directly on the record, which is why the members must be notified
      // separately below.
      room.archivedAt = room.archivedAt ? null : company.now();
      notifyRoom(company, room, 'room:updated', {});
    },
    'somebody takes a member out'() {
      const room = pick(rooms.filter(({ kind }) => kind !== 'direct'));
      const member = room.members.get(pick(people).id);
      // The last member stays, so this event never empties a room.
      if (member && room.members.size > 1) removeMember(company, room, member);
    },
    'somebody adds a member'() {
      const room = pick(rooms);
      const person = pick(people);
      if (room.members.has(person.id)) return;
      addMember(company, room, person);
      notifyRoom(company, room, 'room:updated', {});
      notifyPerson(company, person, 'room:restored', { room_id: room.id });
    },
    'somebody asks to confirm': () =>
      write(pick(rooms), pick(people), `Confirm ${below(1000)}`, pick(['important', 'read_receipt'])),
    'somebody confirms'() {
      const message = pick(rooms).messages.findLast(({ ask }) => ask);
      const person = pick(people);
      if (message?.room.members.has(person.id) && message.author !== person) acknowledge(company, message, person);
    },
    'somebody makes a room'() {
      const [one, other] = chance.next() < 0.5 ? people : people.toReversed();
      // With six rooms a seventh is made, and then no more. Deleted rooms stay in the array and
      // count too.
      if (one && other && rooms.length < 7) {
        rooms.push(openRoom(company, one, [other], { kind: 'channel', name: `made-${below(1000)}` }));
      }
    },
    'somebody deletes or restores'() {
      const room = pick(rooms);
      // A room that exists is deleted, and a deleted one is restored below, so rooms can come and
      // go repeatedly.
      if (!room.deleted) return deleteRoom(company, room, pick(people));
      room.deleted = null;
      notifyMembers(company, room, 'room:restored', {});
    },
    'the push connection falls silent': () => tenant.deafenPushConnections(),
    'requests fail': () => {
      // Replaces what is left of an earlier queue. `TestNetwork.fetch` takes one entry per
      // request, so "lost" and "refused" would hit the next two. Requests for presence, status or
      // the push service take none.
      network.failures = Array.from({ length: 1 + below(4) }, () => pick(['refused', 'unavailable', 'lost']));
    },
    'the push connection is lost': () => tenant.dropPushConnections(),
    'the network is lost'() {
      // Set before the connections drop, so that a client that reconnects at once already finds
      // the server unreachable.
      tenant.isReachable = false;
      tenant.dropPushConnections();
    },
    'the network is back'() {
      // Only lifts the block. The dropped push connections are not reopened here.
      tenant.isReachable = true;
    },
  };
}

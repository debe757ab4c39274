import { addReaction, sendMessage } from '../chat/changeMessages';
import { hasOwnClient } from '../chat/events';
import { roomsOf } from '../chat/rooms';
import type { Company } from '../company/Company';
import type { Person, Room } from '../company/records';
import { Chance } from '../demoData/chance';
import { createTalkPicker } from '../demoData/talks';
import { presenceOf, sendAsActor } from './presence';

const PAUSE_MS = 25_000;
const TYPES_FOR_MS = 3500;
const THINKS_FOR_MS = 9000;
const REACTION_SHARE = 0.35;
/** Number of recent rooms in which simulated colleagues write. Users rarely look at older rooms. */
const LATEST_ROOMS = 12;

const emoji = ['👍', '❤️', '😂', '🎉'];

/** Makes simulated colleagues regularly write and react in the main user's latest rooms. */
export function simulateChats(company: Company): void {
  const [first] = company.people.values();
  if (!first) return;
  const chance = new Chance(company.now());
  const nextTalk = createTalkPicker(chance, [...(company.seed.talks ?? [])]);

  const say = (room: Room, person: Person, text: string) => {
    if (hasOwnClient(company, person)) return;
    sendAsActor(company, person, room, 'client-typing', { user_id: person.id, name: person.name });
    setTimeout(() => sendMessage(company, room, person, { text }), TYPES_FOR_MS).unref();
  };
  /**
   * Starts a conversation or adds a reaction. Returns the milliseconds until the conversation has ended, or 0 after a
   * reaction.
   */
  const turn = (): number => {
    const rooms = roomsOf(company, first).slice(0, LATEST_ROOMS);
    const room = chance.pick(rooms.filter(({ kind, archivedAt }) => kind !== 'direct' && archivedAt === null));
    const people = [...(room?.members.values() ?? [])]
      .map((each) => each.person)
      .filter((each) => each !== first && !hasOwnClient(company, each) && presenceOf(company, each) !== 'offline');
    const [person] = chance.some(people, 1);
    if (!room || !person) return 0;
    const last = room.messages.findLast((message) => !message.threadOnly && message.author !== person);
    if (last && (people.length < 2 || chance.next() < REACTION_SHARE)) {
      addReaction(company, last, person, chance.pick(emoji));
      return 0;
    }
    const speakers = chance.some(people, 4);
    const talk = nextTalk(speakers.length);
    talk.forEach(({ who, text }, index) => {
      const speaker = speakers[who] as Person;
      setTimeout(() => say(room, speaker, text), index * THINKS_FOR_MS).unref();
    });
    return talk.length * THINKS_FOR_MS;
  };
  // Starts the next conversation only after the current one has ended. Otherwise, two conversations could mix in the
  // same room.
  const plan = (talkMs: number) => setTimeout(() => plan(turn()), talkMs + PAUSE_MS * (0.5 + chance.next())).unref();
  plan(0);
}

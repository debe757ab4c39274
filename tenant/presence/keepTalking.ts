/*
 * Runs an endless chain of timers, each of which lets one random colleague do something in a group
 * room of the company's first person. A turn picks a room, then a member of it without a client,
 * and then either adds a reaction to an earlier message or types and sends a random line. If a
 * pick finds nobody or nothing, the turn passes without effect and the chain goes on.
 */
import { addReaction, sendMessage } from '../chat/changeMessages';
import { inboxChannel } from '../chat/events';
import { roomsOf } from '../chat/rooms';
import type { Company } from '../company/Company';
import type { Person, Room } from '../company/records';
import { tellAsActor } from './presence';

/**
 * Average pause. The actual one lies between 12,500 and 37,500 ms, so a message that follows 3,500
 * ms of typing is out before the next turn.
 */
const PAUSE_MS = 25_000;
const TYPES_FOR_MS = 3500;
const REACTION_SHARE = 0.35;
/** Only rooms that the person is likely to see. */
const LATEST_ROOMS = 12;

const lines = [
  'Back from lunch.',
  'Does somebody have five minutes for a quick question?',
  'The new samples are here, come and have a look!',
  'Can you hear the rain? I should have taken the car.',
  'Updated the plan, see the second page.',
  'I am at the dentist from two to three.',
  'Thanks everybody, that was a good meeting.',
  'We are out of oat milk.',
  'Nice one 👏',
  'Let us decide that tomorrow.',
];
const emoji = ['👍', '❤️', '😂', '🎉'];

/**
 * An empty list gives index 0 and therefore `undefined`, which `turn` relies on to notice that
 * there is no room or person.
 */
const pick = <Value>(values: Value[]): Value | undefined => values[Math.floor(Math.random() * values.length)];

function speak(company: Company, room: Room, person: Person): void {
  tellAsActor(company, person, room, 'client-typing', { user_id: person.id, name: person.name });
  setTimeout(() => sendMessage(company, room, person, { text: pick(lines) ?? '' }), TYPES_FOR_MS).unref();
}

/** Now and then somebody writes or reacts where the company's first person will see it. */
export function keepTalking(company: Company): void {
  const [first] = company.people.values();
  if (!first) return;
  const turn = () => {
    const rooms = roomsOf(company, first).slice(0, LATEST_ROOMS);
    const room = pick(rooms.filter(({ kind, archivedAt }) => kind !== 'direct' && archivedAt === null));
    const person = pick(
      [...(room?.members.values() ?? [])]
        .map((each) => each.person)
        .filter((each) => each !== first && !company.push.hasClient(inboxChannel(company, each))),
    );
    // Skips messages that appear only in a thread, and the person's own, so that nobody reacts to
    // themselves.
    const last = room?.messages.findLast((message) => !message.threadOnly && message.author !== person);
    if (!room || !person) return;
    // A room without a suitable message always gets a new line instead of a reaction.
    if (last && Math.random() < REACTION_SHARE) addReaction(company, last, person, pick(emoji) ?? '👍');
    else speak(company, room, person);
  };
  // Sets a new timer after each turn instead of using an interval, so that every pause has its own
  // random length.
  const plan = () =>
    setTimeout(
      () => {
        turn();
        plan();
      },
      PAUSE_MS * (0.5 + Math.random()),
    ).unref();
  plan();
}

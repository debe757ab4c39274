/*
 * Gives each person with prepared answers a push connection that listens on their own inbox
 * channel. A new message passes a chain of checks there, and what remains is handed to three
 * timers that mark the room as read, show typing and send the next prepared line. The lines come
 * from the company's seed and are matched to people by email. The set of simulated people is fixed
 * when the function runs.
 */
import { sendMessage } from '../chat/changeMessages';
import { inboxChannel, readRoom } from '../chat/events';
import type { Company } from '../company/Company';
import type { Message, Person } from '../company/records';
import { makeConnection } from '../push/PushConnection';
import { tellAsActor } from './presence';

const READS_AFTER = 900;
const TYPES_AFTER = 1600;
const ANSWERS_AFTER = 4200;

/**
 * Gives the colleagues who have something to say an inbox of their own, and lets them read, type and answer, unless
 * somebody is signed in as them.
 */
export function bringToLife(company: Company): void {
  const answers = new Map(Object.values(company.seed.people).map((seed) => [seed.email, seed.answers ?? []]));
  const isActor = (person: Person) => Boolean(answers.get(person.email)?.length);

  for (const person of [...company.people.values()].filter(isActor)) {
    let turn = 0;
    const inbox = makeConnection(({ event, data }) => {
      const message = event === 'message:created' ? company.messages.get((data as { id: number }).id) : undefined;
      // Two of them would never stop talking.
      if (!message || isActor(message.author) || !isMeantFor(message, person)) return;
      // Nor do they talk to the assistant.
      if (!company.people.has(message.author.id)) return;
      // Asked for every message, so a sign-in takes effect from the next message on. Timers that
      // are already running aren't stopped by it.
      if (company.push.hasClient(inboxChannel(company, person))) return;
      const lines = answers.get(person.email) ?? [];
      answer(company, person, message, lines[turn % lines.length] ?? '');
      // Counts answered messages only, so ignored ones don't use up a line. With three lines the
      // indexes run 0, 1, 2, 0.
      turn += 1;
    }, true);
    company.push.open(inbox);
    company.push.join(inbox, inboxChannel(company, person));
  }
}

/**
 * In a direct room every message counts, elsewhere just a mention link such as
 * `[Lena](mention:7)`. The closing bracket is part of the search, so a mention of person 70
 * doesn't reach person 7.
 */
const isMeantFor = ({ room, text }: Message, person: Person): boolean =>
  room.kind === 'direct' || text.includes(`](mention:${person.id})`);

/**
 * All delays count from the arrival of the message, so typing shows for 4,200 - 1,600 = 2,600 ms
 * before the text. A message from a thread is answered in that thread. The timers are unreferenced
 * and don't keep the process running.
 */
function answer(company: Company, person: Person, { room, parent, inThread }: Message, text: string): void {
  const typing = { user_id: person.id, name: person.name };
  setTimeout(() => readRoom(company, room, person), READS_AFTER).unref();
  setTimeout(() => tellAsActor(company, person, room, 'client-typing', typing), TYPES_AFTER).unref();
  setTimeout(() => {
    sendMessage(company, room, person, inThread ? { text, parent, inThread, threadOnly: true } : { text });
  }, ANSWERS_AFTER).unref();
}

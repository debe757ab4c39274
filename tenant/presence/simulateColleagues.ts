import { MINUTE_MS } from '../../common/durations';
import { sendMessage } from '../chat/changeMessages';
import { hasOwnClient, inboxChannel, markRoomRead } from '../chat/events';
import type { Company } from '../company/Company';
import type { Message, Person } from '../company/records';
import { makeConnection } from '../push/PushConnection';
import { answerTo } from './answerTo';
import { presenceOf, sendAsActor } from './presence';

const READS_AFTER = 900;
const TYPES_AFTER = 1600;
const ANSWERS_AFTER = 4200;
/** Additional milliseconds until an idle colleague reads a message and replies. */
const BACK_AFTER = 2 * MINUTE_MS;

/** Makes simulated colleagues read messages, type and reply, until someone signs in as them. */
export function simulateColleagues(company: Company): void {
  const actors = [...company.people.values()].filter((person) => presenceOf(company, person) !== 'offline');

  for (const person of actors) {
    let turn = 0;
    const inbox = makeConnection(({ event, data }) => {
      const message = event === 'message:created' ? company.messages.get((data as { id: number }).id) : undefined;
      // Without this check, two simulated colleagues would reply to each other forever.
      if (!message || actors.includes(message.author) || !isMeantFor(message, person)) return;
      // Ignores messages from the AI assistant, which is not in `people`.
      if (!company.people.has(message.author.id)) return;
      if (hasOwnClient(company, person)) return;
      answer(company, person, message, answerTo(message.text, turn));
      turn += 1;
    }, true);
    company.push.open(inbox);
    company.push.join(inbox, inboxChannel(company, person));
  }
}

const isMeantFor = ({ room, text }: Message, person: Person): boolean =>
  room.kind === 'direct' || text.includes(`](mention:${person.id})`);

function answer(company: Company, person: Person, { room, parent, inThread }: Message, text: string): void {
  const typing = { user_id: person.id, name: person.name };
  const away = presenceOf(company, person) === 'idle' ? BACK_AFTER : 0;
  setTimeout(() => markRoomRead(company, room, person), away + READS_AFTER).unref();
  setTimeout(() => sendAsActor(company, person, room, 'client-typing', typing), away + TYPES_AFTER).unref();
  setTimeout(() => {
    sendMessage(company, room, person, inThread ? { text, parent, inThread, threadOnly: true } : { text });
  }, away + ANSWERS_AFTER).unref();
}

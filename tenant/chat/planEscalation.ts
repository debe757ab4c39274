import { MINUTE_MS } from '../../common/durations';
import type { Company } from '../company/Company';
import type { Message } from '../company/records';
import { refuse } from '../http/refuse';
import { escalationsOf } from './escalations';
import { tellRoom } from './events';

const tell = (company: Company, { room, id }: Message) =>
  tellRoom(company, room, 'message:updated', { id, update_kind: 'escalation' });

/** Has somebody told who is not in the room, unless everybody there confirms the message before. */
export function planEscalation(company: Company, message: Message, personId: number, minutes: number): void {
  const backup = company.people.get(personId) ?? refuse(404, 'user_not_found', 'There is no such person.');
  if (message.room.members.has(backup.id)) {
    refuse(422, 'backup_in_room', 'Choose somebody who isn’t in this conversation.');
  }
  clearTimeout(escalationsOf(company).get(message)?.timer);
  const timer = setTimeout(() => {
    const due = escalationsOf(company).get(message);
    if (!due || message.acknowledged.size >= message.room.members.size - 1) return;
    due.toldAt = company.now();
    tell(company, message);
  }, minutes * MINUTE_MS).unref();
  const at = company.now() + minutes * MINUTE_MS;
  escalationsOf(company).set(message, { backup, minutes, at, toldAt: null, timer });
  tell(company, message);
}

export function takeOffEscalation(company: Company, message: Message): void {
  clearTimeout(escalationsOf(company).get(message)?.timer);
  escalationsOf(company).delete(message);
  tell(company, message);
}

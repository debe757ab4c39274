/*
 * Tells a person outside the room about an important message that members have left unconfirmed.
 * planEscalation stores one entry for the message, with its timer. When the timer fires, the entry
 * is looked up again and tellBackup writes to the backup person. Planning, telling and cancelling
 * each end with an event to the room. The timers exist in memory and end with the process.
 */
import { MINUTE_MS } from '../../common/durations';
import type { Company } from '../company/Company';
import type { Message, Person } from '../company/records';
import { refuse } from '../http/refuse';
import { sendMessage } from './changeMessages';
import { directRoom } from './changeRooms';
import { escalationsOf } from './escalations';
import { notifyRoom } from './events';

const tell = (company: Company, { room, id }: Message) =>
  notifyRoom(company, room, 'message:updated', { id, update_kind: 'escalation' });

/**
 * Sends the backup person a direct message from the author, with the names of the members who have not confirmed an
 * important message yet.
 */
function tellBackup(company: Company, { room, author, text, acknowledged }: Message, backup: Person): void {
  const waiting = [...room.members.values()]
    .map(({ person }) => person)
    .filter((person) => person !== author && !acknowledged.has(person.id));
  const names = waiting.map(({ name }) => name).join(', ');
  const { room: chat } = directRoom(company, author, backup);
  sendMessage(company, chat, author, { text: `Important, and not confirmed yet by ${names}:\n\n> ${text}` });
}

/**
 * Notifies the backup person of an important message after `minutes`, unless every member has confirmed the message by
 * then.
 */
export function planEscalation(company: Company, message: Message, personId: number, minutes: number): void {
  // Both checks come before the old timer is cleared, so a refused request leaves an earlier plan
  // as it was.
  const backup = company.people.get(personId) ?? refuse(404, 'user_not_found', 'There is no such person.');
  if (message.room.members.has(backup.id)) {
    refuse(422, 'backup_in_room', 'Choose somebody who isn’t in this conversation.');
  }
  // Without this, the timer of an earlier plan would keep running and fire in addition to the new
  // one. On the first plan there is no timer, and clearTimeout ignores undefined.
  clearTimeout(escalationsOf(company).get(message)?.timer);
  const timer = setTimeout(() => {
    const due = escalationsOf(company).get(message);
    // The plan or the message may have been deleted during the wait.
    if (!due || !company.messages.has(message.id)) return;
    // The author doesn't confirm their own message: in a room with 5 members, 4 confirmations are
    // enough.
    if (message.acknowledged.size >= message.room.members.size - 1) return;
    due.toldAt = company.now();
    tellBackup(company, message, due.backup);
    tell(company, message);
  }, minutes * MINUTE_MS).unref();
  const at = company.now() + minutes * MINUTE_MS;
  escalationsOf(company).set(message, { backup, minutes, at, toldAt: null, timer });
  tell(company, message);
}

export function cancelEscalation(company: Company, message: Message): void {
  clearTimeout(escalationsOf(company).get(message)?.timer);
  escalationsOf(company).delete(message);
  tell(company, message);
}

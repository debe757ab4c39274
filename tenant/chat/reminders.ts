import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Message, Person } from '../company/records';
import { notifyPerson } from './events';
import { isMasked } from './messagePayload';
import { displayName } from './roomPayload';
import { storedText } from './storedText';

export interface Reminder {
  id: number;
  person: Person;
  message: Message;
  remindAt: number;
  deliveredAt: number | null;
  timer: NodeJS.Timeout;
}

export const reminders = perCompany(() => new Set<Reminder>());

function remind(company: Company, reminder: Reminder): void {
  const { message, person } = reminder;
  reminder.deliveredAt = company.now();
  notifyPerson(company, person, 'reminder:due', {
    room_id: message.room.id,
    message_id: message.id,
    reminder_id: reminder.id,
    room_name: displayName(message.room, person),
    excerpt: isMasked(message, person) ? '' : storedText(message.text, 200),
  });
}

/**
 * Notifies the person about the message at the time `remindAt`. If this is more than 25 days away, notifies them after
 * 25 days, because timers can't wait longer.
 */
export function addReminder(company: Company, person: Person, message: Message, remindAt: number): Reminder {
  const wait = Math.min(remindAt - company.now(), 2 ** 31 - 1);
  const timer = setTimeout(() => remind(company, reminder), wait).unref();
  const reminder: Reminder = { id: company.nextId(), person, message, remindAt, deliveredAt: null, timer };
  reminders(company).add(reminder);
  return reminder;
}

/**
 * Deletes a person's reminder for a message. Called before a new one is set, because each person can have only one per
 * message.
 */
export function deleteReminders(company: Company, person: Person, message: Message): void {
  for (const reminder of reminders(company)) {
    if (reminder.person !== person || reminder.message !== message) continue;
    clearTimeout(reminder.timer);
    reminders(company).delete(reminder);
  }
}

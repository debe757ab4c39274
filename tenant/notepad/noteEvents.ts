import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { itemPayload, notePayload } from './notePayload';
import { type ActionItem, type Note, readersOf } from './notes';

const inboxOf = (company: Company, person: Person) =>
  `private-user-ai-notepad-${person.id}-business-${company.seed.id}`;

/** Notifies everyone who has the note open. */
export function notifyNoteViewers(company: Company, { id }: Note, event: string, data: object): void {
  company.push.publish(`private-ai-notepad-meeting-${id}`, event, { meeting_id: id, ...data });
}

/** Notifies everyone who can read the note, so that clients update their list of notes. */
export function notifyNoteReaders(company: Company, note: Note, event: 'created' | 'updated' = 'updated'): void {
  for (const person of readersOf(note)) {
    company.push.publish(inboxOf(company, person), `meeting:${event}`, { meeting: notePayload(company, note, person) });
  }
}

/** Makes clients remove a note from their lists, because it was deleted or the user can no longer read it. */
export function notifyNoteRemoved(company: Company, note: Note, people = readersOf(note)): void {
  for (const person of people) {
    company.push.publish(inboxOf(company, person), 'meeting:deleted', { meeting_id: note.id });
  }
  if (note.deletedAt !== null) notifyNoteViewers(company, note, 'meeting:deleted', {});
}

export function notifyAssignee(company: Company, item: ActionItem): void {
  const { assignee } = item;
  if (!assignee) return;
  const data = { action_item: itemPayload(company, item, assignee) };
  company.push.publish(inboxOf(company, assignee), 'action_item:assigned', data);
}

/**
 * Saves the time of the change and notifies everyone who can read the note. Must be called after every change of a
 * note. Pinning, sharing and deleting don't count as changes.
 */
export function touch(company: Company, note: Note): void {
  note.updatedAt = Math.max(company.now(), note.updatedAt + 1);
  notifyNoteReaders(company, note);
}

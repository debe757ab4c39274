import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Message, Person } from '../company/records';

/** A message that a user has saved for later. It stays in their list after the message was deleted. */
interface SavedMessage {
  id: number;
  person: Person;
  message: Message;
  savedAt: number;
}

export const saves = perCompany(() => new Set<SavedMessage>());

export function findSave(company: Company, person: Person, message: Message): SavedMessage | undefined {
  return [...saves(company)].find((each) => each.person === person && each.message === message);
}

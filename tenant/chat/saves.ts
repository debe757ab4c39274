import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Message, Person } from '../company/records';

/** A message that a person keeps for later; it stays in their list when the message is gone. */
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

/*
 * Holds unsent messages in memory, per company, person and room.
 */
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Person, Room } from '../company/records';

export interface Draft {
  body: string;
  mention_user_ids: number[];
  updated_at: string;
}

const draftsByPerson = perCompany(() => new Map<Person, Map<Room, Draft>>());

/** Returns a person's unsent messages, keyed by room. */
export function draftsOf(company: Company, person: Person): Map<Room, Draft> {
  // A new map is stored before it is returned, so changes that callers make to it are kept.
  const drafts = draftsByPerson(company).get(person) ?? new Map<Room, Draft>();
  draftsByPerson(company).set(person, drafts);
  return drafts;
}

import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Person } from '../company/records';

/** One of a person's own folders for their conversations. */
export interface RoomGroup {
  id: number;
  name: string;
  collapsed: boolean;
  roomIds: number[];
}

const groupsByPerson = perCompany(() => new Map<Person, RoomGroup[]>());

/** In their order; the list itself may be changed. */
export function groupsOf(company: Company, person: Person): RoomGroup[] {
  const groups = groupsByPerson(company).get(person) ?? [];
  groupsByPerson(company).set(person, groups);
  return groups;
}

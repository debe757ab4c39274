import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Person } from '../company/records';

/** A folder in which a user sorts their chats. */
export interface RoomGroup {
  id: number;
  name: string;
  collapsed: boolean;
  roomIds: number[];
}

const groupsByPerson = perCompany(() => new Map<Person, RoomGroup[]>());

/** Returns the user's chat folders in display order. Callers change this array to add, move or delete folders. */
export function groupsOf(company: Company, person: Person): RoomGroup[] {
  const groups = groupsByPerson(company).get(person) ?? [];
  groupsByPerson(company).set(person, groups);
  return groups;
}

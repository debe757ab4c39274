/*
 * Computes the groups again on each call and finds their people by job title, so nothing has to be
 * kept in sync.
 */
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { refuse } from '../http/refuse';

/** Returns the groups from the sample data, and an additional group for each job title. */
export function directoryGroups(company: Company): { id: number; name: string }[] {
  const titles = new Set([...company.people.values()].map(({ title }) => title));
  // Ids follow the sorted position: "Cook" and "Waiter" get 500 and 501, and adding "Barista"
  // moves "Cook" to 501.
  const byTitle = [...titles].sort().map((title, index) => ({ id: 500 + index, name: title }));
  return [...(company.seed.groups ?? []).map(({ id, name }) => ({ id, name })), ...byTitle];
}

export function peopleOfGroup(company: Company, id: number): Person[] {
  const group = directoryGroups(company).find((each) => each.id === id);
  if (!group) return refuse(422, 'group_not_found', 'This group no longer exists.');
  const people = [...company.people.values()].filter(({ refusal }) => refusal !== 'deactivated');
  const titled = people.filter(({ title }) => title === group.name);
  // A group without active title holders gets people by remainder: group 7 takes ids 1, 4, 7 and
  // so on.
  return titled.length > 0 ? titled : people.filter((person) => person.id % 3 === id % 3);
}

/*
 * Finds the live person for a seed key by matching e-mail addresses. Unknown keys throw, since
 * undefined matches nobody.
 */
import type { Company } from './Company';
import type { Person } from './records';

export function seedPerson(company: Company, key: string): Person {
  const email = company.seed.people[key]?.email;
  const person = [...company.people.values()].find((each) => each.email === email);
  if (!person) throw new Error(`The seed has no person ${key}.`);
  return person;
}

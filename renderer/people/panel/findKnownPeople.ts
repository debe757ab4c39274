import type { Table } from '../../foundation/store/Table';
import type { Person } from '../../server/chatAdapters/records';

/** More than a window shows. */
const MOST_FOUND = 20;

const plain = (text: string | null | undefined) => (text ?? '').normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

/** People whom the page knows already, to show something before the server has searched the whole directory. */
export function findKnownPeople(people: Table<Person>, text: string): number[] {
  const wanted = plain(text.trim());
  const found: Array<{ person: Person; name: string; isStart: boolean }> = [];
  for (const person of people.rows()) {
    const name = plain(person.name);
    if (!name) continue;
    const isStart = name.startsWith(wanted) || name.includes(` ${wanted}`);
    // The company's domain is in every address.
    const address = plain(person.email).split('@', 1)[0] ?? '';
    if (isStart || name.includes(wanted) || address.startsWith(wanted)) found.push({ person, name, isStart });
  }
  found.sort((one, other) => Number(other.isStart) - Number(one.isStart) || (one.name < other.name ? -1 : 1));
  return found.slice(0, MOST_FOUND).map(({ person }) => person.id);
}

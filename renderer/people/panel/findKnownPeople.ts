import { foldName } from '../../../common/foldName';
import type { Table } from '../../foundation/store/Table';
import type { Person } from '../../server/chatAdapters/records';

/** Maximum number of results. More don't fit on the screen. */
const MOST_FOUND = 20;

/** Searches the people who are already loaded, to show results before the server responds. */
export function findKnownPeople(people: Table<Person>, text: string): number[] {
  const wanted = foldName(text.trim());
  const found: Array<{ person: Person; name: string; rank: number }> = [];
  for (const person of people.rows()) {
    const name = foldName(person.name ?? '');
    if (!name) continue;
    // Only the part before the @ is searched, because everyone's address contains the company's domain.
    const address = foldName(person.email ?? '').split('@', 1)[0] ?? '';
    const fits = [
      name.startsWith(wanted),
      name.includes(` ${wanted}`),
      name.includes(wanted),
      address.startsWith(wanted),
    ];
    const rank = fits.indexOf(true);
    if (rank >= 0) found.push({ person, name, rank });
  }
  found.sort((one, other) => one.rank - other.rank || (one.name < other.name ? -1 : 1));
  return found.slice(0, MOST_FOUND).map(({ person }) => person.id);
}

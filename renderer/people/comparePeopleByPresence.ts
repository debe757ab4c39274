import { decodeBasicEntities } from '../foundation/messageText/htmlEntities';
import type { Person } from '../server/chatAdapters/records';

type Ranked = Partial<Pick<Person, 'onlineState' | 'name'>>;

const LAST = 9;
const names = new Intl.Collator(undefined, { sensitivity: 'base' });

/** The first character of a presence is its rank. */
function rankOf({ onlineState }: Ranked): number {
  const rank = Number.parseInt(String(onlineState ?? '').charAt(0), 10);
  return Number.isNaN(rank) ? LAST : rank;
}

/** Who is there comes first, then by name. */
export const comparePeopleByPresence = (one: Ranked, other: Ranked): number =>
  rankOf(one) - rankOf(other) || names.compare(decodeBasicEntities(one.name), decodeBasicEntities(other.name));

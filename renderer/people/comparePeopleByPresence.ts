import { decodeBasicEntities } from '../foundation/messageText/htmlEntities';
import { compareNames } from '../foundation/text/compareNames';
import type { Person } from '../server/chatAdapters/records';

type Ranked = Partial<Pick<Person, 'onlineState' | 'name'>>;

const LAST = 9;

/**
 * Returns the first digit of the presence, for example 0 for "0_ONLINE". People with a lower digit are listed first.
 */
function rankOf({ onlineState }: Ranked): number {
  const rank = Number.parseInt(String(onlineState ?? '').charAt(0), 10);
  return Number.isNaN(rank) ? LAST : rank;
}

/** Compares two people for sorting: those who are online come first, then by name. */
export const comparePeopleByPresence = (one: Ranked, other: Ranked): number =>
  rankOf(one) - rankOf(other) || compareNames(decodeBasicEntities(one.name), decodeBasicEntities(other.name));

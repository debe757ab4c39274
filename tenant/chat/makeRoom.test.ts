/*
 * Makes a channel for everyone in one seeded company and checks the ids that makeRoom hands out
 * for the memberships.
 */
import { expect, test } from 'vitest';
import { Company } from '../company/Company';
import type { Person } from '../company/records';
import { companies } from '../seed';
import { makeRoom } from './makeRoom';

test('membership ids are unique and differ from all person ids, even in a company with very high message ids', () => {
  const [seed] = companies;
  if (!seed) throw new Error('no company');
  const options = { host: 'acme.localhost:1', secret: 'x', now: Date.now };
  // The current time in milliseconds is above 1.7 trillion, far higher than the 1,000,000,000 from
  // which membership ids count up.
  const company = new Company({ ...seed, firstMessageId: Date.now() }, options);
  const people = [...company.people.values()] as [Person, ...Person[]];
  const ids = [...makeRoom(company, people, { kind: 'channel' }).members.values()].map(({ id }) => id);
  expect(ids.every(Number.isSafeInteger)).toBe(true);
  expect(new Set(ids).size).toBe(people.length);
  // Comparing with an empty list makes a failed run print the ids that collide.
  expect(ids.filter((id) => company.people.has(id))).toEqual([]);
});

// @vitest-environment jsdom
import { beforeEach, expect, it } from 'vitest';
import { PRESENCE_IDLE_ID } from '../foundation/presence';
import { store } from '../foundation/store/store';
import { setPersonPresence } from '../realtime/presence/presenceEvents';
import type { Person } from '../server/chatAdapters/records';
import { toMember } from '../server/chatAdapters/toMember';
import { addUpdatePeopleData, addUsers } from './addUpdatePeopleData';

/**
 * The cast lets the record hold just the fields that these tests compare.
 */
const ann = { id: 1, name: 'Ann', photo: 'real.png', hasDefaultImage: false, onlineState: '0_ONLINE' } as Person;
/**
 * Reads the current state at each call, so call it after the dispatch whose effect is checked.
 */
const stored = () => store.getState().peopleData.peopleById.get(1);

beforeEach(() => {
  // The tests share one store. Without this setup, a name or presence changed by one test would
  // carry over into the next.
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(addUpdatePeopleData(ann));
});

it('keeps a person’s real photo and known presence if newer data contains neither', () => {
  // This record has a default image and no presence. Only the name may change.
  store.dispatch(addUsers({ 1: { id: 1, name: 'Ann Lee', photo: 'x.png', hasDefaultImage: true } as Person }));
  expect(stored()).toMatchObject({ name: 'Ann Lee', photo: 'real.png', onlineState: '0_ONLINE' });
});

it('ignores an update of a person that changes no displayed field', () => {
  const before = store.getState();
  store.dispatch(addUpdatePeopleData({ ...ann, lastInteractedAt: 5 }));
  // `toBe` compares identity, so an update without visible effect must not even create a new state
  // object.
  expect(store.getState()).toBe(before);
  store.dispatch(addUpdatePeopleData({ id: 1, onlineState: '1_IDLE' }));
  expect(stored()).toMatchObject({ name: 'Ann', onlineState: '1_IDLE' });
  // With `false`, a person who is not stored yet must not be added.
  store.dispatch(addUpdatePeopleData({ id: 2, onlineState: '1_IDLE' }, false));
  expect(store.getState().peopleData.peopleById.get(2)).toBeUndefined();
});

it('applies a presence that arrived before the person’s record', () => {
  // Both presences must come before the records, which then arrive by two different routes.
  for (const id of [3, 4]) store.dispatch(setPersonPresence(id, PRESENCE_IDLE_ID));
  store.dispatch(addUsers({ 3: toMember({ id: 3, name: 'Ben' }) as Person }));
  store.dispatch(addUpdatePeopleData({ id: 4, name: 'Cem' }));
  const { peopleById } = store.getState().peopleData;
  expect([3, 4].map((id) => peopleById.get(id)?.onlineState)).toEqual(['1_IDLE', '1_IDLE']);
});

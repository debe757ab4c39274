/*
 * Checks how a presence ID leads to a state, and the state to its label and CSS classes, and how
 * the ID is read from the fields of a server user.
 */
import { expect, it } from 'vitest';
import { presenceColor, presenceFlagClass, presenceIdFromServer, presenceLabel, toOnlineState } from './presence';

// The ID 5 has no state of its own, so its row and the null row both cover the fallback to
// offline.
it.each([
  [3, '0_ONLINE', 'Online', 'presenceFlag onlineFlag'],
  [4, '0_ONLINE_BUSY', 'Do Not Disturb', 'presenceFlag onlineFlag busyFlag'],
  [6, '1_IDLE', 'Idle', 'presenceFlag idleFlag'],
  [5, '9_OFFLINE', 'Offline', 'presenceFlag offlineFlag'],
  [null, '9_OFFLINE', 'Offline', 'presenceFlag offlineFlag'],
])('returns the state, label and CSS classes for the presence ID %j', (id, state, label, classes) => {
  expect(toOnlineState(id)).toBe(state);
  expect(presenceLabel(state)).toBe(label);
  expect(presenceFlagClass(state)).toBe(classes);
  expect(presenceFlagClass(state, true)).toBe(`${classes} white`);
});

it('reads the presence from `presence_state` before other fields, and returns undefined if the server sends no presence', () => {
  // The two fields contradict each other on purpose, to show that `presence_state` wins.
  expect(presenceIdFromServer({ presence_state: 'offline', online: true })).toBe(0);
  expect(presenceIdFromServer({ presence: 'online' })).toBe(3);
  expect(presenceIdFromServer({})).toBeUndefined();
  // Colours are found by label, not by state, and a label without a colour gives undefined.
  expect([presenceColor('Do Not Disturb'), presenceColor('Online on Mobile')]).toEqual(['#FC0D1B', undefined]);
});

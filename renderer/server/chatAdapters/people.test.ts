// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { toOnShiftList, toOptionList } from './onShift';
import { toOwnStatus, toPersonStatus } from './statuses';
import { partnerPresenceFields, toMember } from './toMember';
import type { Payload } from './valueRules';

// The person's `id` comes from the nested user (5), while `memberId` is the ID of the membership
// (70). Mixing them up would address the wrong record.
it('converts a room member or a user to a person', () => {
  const user = { id: 5, first_name: 'Ana', email: 'ana@acme.example' };
  expect(toMember({ member: { id: 70, role: 'member', is_admin: true, user } })).toMatchObject({
    id: 5,
    memberId: 70,
    name: 'Ana',
    mention: 'ana@acme.example',
    isAdmin: true,
    hasDefaultImage: true,
    onlineState: '9_OFFLINE',
  });
  // Without a `member` wrapper, the user's own ID also serves as `memberId`, and the email
  // replaces the missing name.
  expect(toMember({ id: 5, email: 'ana@acme.example' })).toMatchObject({ memberId: 5, name: 'ana@acme.example' });
  expect(toMember(null)).toBeNull();
});

// The presence state outranks the online flag: 'offline' together with `other_user_online: true`
// gives offline. A room without presence data gives no fields, rather than a default of offline.
it.each<[Payload, object]>([
  [{}, {}],
  [
    { other_user_presence_state: 'offline', other_user_online: true },
    { presenceId: 0, onlineState: '9_OFFLINE' },
  ],
  [{ other_user_presence_state: 'idle' }, { presenceId: 6, onlineState: '1_IDLE' }],
  [{ other_user_presence: 'online' }, { presenceId: 3, onlineState: '0_ONLINE' }],
  [{ other_user_online: false }, { presenceId: 0, onlineState: '9_OFFLINE' }],
])('reads the presence of the other person in a direct chat from %j', (room, expected) => {
  expect(partnerPresenceFields(room)).toEqual(expected);
});

// For the user's own status, an end time alone turns do-not-disturb on, but an explicit `dnd:
// false` beats it and also clears `dndUntil`. An expiry time is kept only beside something that
// can expire: 900 alone gives null, and with the text "Away" it stays 900.
it.each<[Payload | undefined, object]>([
  [undefined, { emoji: null, text: null, expiresAt: null, dnd: false, dndUntil: null, outOfOffice: false }],
  [{ dnd_until: 900 }, { dnd: true, dndUntil: 900 }],
  [
    { dnd: false, dnd_until: 900 },
    { dnd: false, dndUntil: null },
  ],
  [{ expires_at: 900 }, { expiresAt: null }],
  [
    { text: ' Away ', expires_at: 900, updated_at: 5 },
    { text: 'Away', expiresAt: 900, updatedAt: 5 },
  ],
])('reads the user’s own status from %j', (payload, expected) => {
  expect(toOwnStatus(payload)).toMatchObject(expected);
});

it('does not assume do-not-disturb for another user if the server sends only its end time', () => {
  expect(toPersonStatus({ user_id: '5', dnd_until: 900 })).toMatchObject({ userId: 5, dnd: false });
  // The ID 0 is refused like a missing one, even though the status has a text.
  expect(toPersonStatus({ user_id: 0, text: 'Away' })).toBeNull();
});

it('reads the people on shift, and the roles by which this list can be filtered', () => {
  // The ID '5' arrives as text and becomes a number. The blank role and the location without an ID
  // become null, but Bo has no ID and is dropped completely.
  const [person, ...others] = toOnShiftList([
    { id: '5', name: 'Ana', role: ' ', location: { name: 'x' } },
    { name: 'Bo' },
  ]);
  expect(person).toMatchObject({ id: 5, role: null, location: null, avatarUrl: '' });
  expect(others).toEqual([]);
  const options = [{ value: ' a ' }, { value: 'a', label: 'Again' }, { value: 'b', label: 'Bee' }];
  expect(toOptionList(options)).toEqual([
    { value: 'a', label: 'a' },
    { value: 'b', label: 'Bee' },
  ]);
  expect(toOptionList([], ['a'])).toEqual([]);
  // The number 4 isn't text, so it creates no option.
  expect(toOptionList(null, ['a', 'a', 4])).toEqual([{ value: 'a', label: 'a' }]);
});

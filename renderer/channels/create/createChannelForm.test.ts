/*
 * Checks the pure functions that turn the form for a new channel into a request. The tests build a
 * form from `emptyForm`, pass it through `withImport` or `withPosting` where needed, and look at
 * the result of `canCreate` or `toNewChannel`. No server or store is involved.
 */
import { expect, test } from 'vitest';
import type { ImportResult } from '../memberImport/importOutcome';
import { canCreate, emptyForm, toNewChannel, withImport, withPosting } from './createChannelForm';

const ann = { id: 1, name: 'Ann', avatarUrl: 'a.png' };
/**
 * Builds an import result in which everything is empty, so that a test names only the fields that
 * matter to it.
 */
const imported = (result: Partial<ImportResult> = {}): ImportResult => ({
  people: [],
  channelName: '',
  listName: '',
  topic: '',
  visibility: '',
  settings: {},
  photoSignedId: '',
  ...result,
});

// The source matters as well as the name. The same name `ops` is enough for selected people, even
// when nobody is selected, but not for a group that is still null.
test.each([
  ['can’t be created with a blank name', { name: '  ' }, false],
  ['can be created with only a name', { name: 'ops' }, true],
  ['can’t be created before the members of another room are copied', { name: 'ops', source: 'copy' }, false],
  ['can’t be created before a group is selected', { name: 'ops', source: 'group' }, false],
  [
    'can be created with the members of a selected group',
    { name: 'ops', source: 'group', group: { id: 3, name: 'Stores' } },
    true,
  ],
] as const)('a new channel %s', (_, fields, expected) => {
  expect(canCreate({ ...emptyForm, ...fields })).toBe(expected);
});

test('importing a list adds its people to the form for a new channel, and shortens a name that is too long', () => {
  // Ann is in the form and also in the imported list, which shows that she is not added twice.
  const form = { ...emptyForm, name: 'typed', topic: 'Mine', people: [ann], source: 'copy' as const };
  const people = [ann, { id: 2, name: 'Bob' }].map((person) => ({ ...person, detail: '' }));
  const result = imported({ people, channelName: 'x'.repeat(100), topic: 'Theirs', visibility: 'private' });
  const next = withImport(form, result);
  expect(next).toMatchObject({ topic: 'Mine', isPublic: false, source: 'people' });
  // The imported name has 100 letters and is cut to the limit of 80. It also replaces the typed
  // name, unlike the topic, where the user's own text is kept.
  expect(next.name).toHaveLength(80);
  // Ann keeps her picture because her existing entry stays. Bob is new and gets an empty picture
  // address, since the imported people have none.
  expect(next.people.map(({ id, avatarUrl }) => [id, avatarUrl])).toEqual([
    [1, 'a.png'],
    [2, ''],
  ]);
  // An import without a name or a visibility leaves both fields of the form as they were.
  expect(withImport(form, imported())).toMatchObject({ name: 'typed', isPublic: true });
});

test('the user’s choice of who may post replaces the setting of an imported list', () => {
  const settings = { im_permission: 'B', thread_replies: 'G' };
  const form = withImport({ ...emptyForm, name: 'ops' }, imported({ settings }));
  // The imported `B` becomes the form's posting value and also stays in the settings, so both
  // parts of the request agree.
  expect(toNewChannel(form)).toMatchObject({ posting: 'B', permissionCodes: settings });
  // After the user's choice of `G`, the imported `B` must be gone from the settings. The unrelated
  // `thread_replies` has to survive.
  const sent = toNewChannel(withPosting(form, 'G'));
  expect(sent).toMatchObject({ posting: 'G', permissionCodes: { thread_replies: 'G' } });
  expect(sent.permissionCodes).not.toHaveProperty('im_permission');
});

test('a channel’s members are either selected people or a group, never both', () => {
  const form = { ...emptyForm, name: ' ops ', people: [ann], group: { id: 3, name: 'Stores' } };
  // The form holds both Ann and a group, but its source is `people`, so the group is left out.
  // `toEqual` also shows that empty settings, photo and look add no fields to the request.
  expect(toNewChannel(form)).toEqual({ name: 'ops', topic: '', isPublic: true, posting: 'B', memberUserIds: [1] });
  expect(toNewChannel({ ...form, source: 'group' })).toMatchObject({ recipientGroupId: 3 });
  expect(toNewChannel({ ...form, source: 'group' })).not.toHaveProperty('memberUserIds');
});

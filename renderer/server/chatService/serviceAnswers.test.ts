// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { log } from '../../foundation/log/log';
import { listImportantMessages } from './messages';
import { listMembers, listUserStatuses, MAX_STATUS_USER_IDS } from './people';
import { createRoom, getRoom, showRoom, startChat } from './rooms';
import { pinMessage } from './savedItems';
import { authorizePusherChannel } from './settings';
import { fakeServer } from './testRequests';

it('logs a response that does not match its schema, and returns it unchanged', async () => {
  const warn = vi.spyOn(log, 'warn').mockReturnValue(undefined);
  // The number in `name` causes the mismatch. Both functions must still return the data as it
  // came.
  const body = { room: { id: 7, name: 5 }, messages: [] };
  fakeServer({ body });
  await expect(showRoom('t', 7, { aroundId: 3 })).resolves.toEqual(body);
  await expect(getRoom('t', 7)).resolves.toEqual(body.room);
  // The default `[]` keeps the destructuring from throwing if nothing was logged, so the test then
  // fails at the comparison below with a readable message.
  const [[tag, text, problems] = []] = warn.mock.calls;
  // `showRoom` was called with `aroundId`, yet the label has no query, because only the path goes
  // into it.
  expect([tag, text]).toEqual(['[chatService/validate]', 'GET /api/v1/chat/rooms/7 response shape mismatch']);
  expect(problems).toContain('name');
  // One entry comes from `showRoom`, which validates by itself, and one from `getRoom`, which
  // validates through `ask`.
  expect(warn).toHaveBeenCalledTimes(2);
});

it('leaves out the room ID when it logs an action on a message', async () => {
  const warn = vi.spyOn(log, 'warn').mockReturnValue(undefined);
  fakeServer({ body: { pinned_count: 'many' } });
  await pinMessage('t', 7, 9);
  // `labelPath` replaces everything before `/messages/` with the ellipsis, so the 7 is gone and
  // the message ID 9 stays.
  expect(warn.mock.calls[0]?.[1]).toBe('POST …/messages/9/pin response shape mismatch');
});

it('returns only the members, the messages or the room from a response', async () => {
  const members = [{ id: 31, user_id: 2, role: 'admin' }];
  // The responses are used in order: a bare list of members, the same list inside `members`, and
  // then the important messages.
  fakeServer({ body: members }, { body: { members } }, { body: { messages: [{ id: 9 }] } });
  await expect(listMembers('t', 7)).resolves.toEqual(members);
  await expect(listMembers('t', 7)).resolves.toEqual(members);
  await expect(listImportantMessages('t', 7)).resolves.toEqual([{ id: 9 }]);
  const room = { id: 7, room_type: 'group' };
  // `createRoom` must give the same room whether it comes bare or wrapped.
  fakeServer({ body: room }, { body: { room } });
  await expect(createRoom('t', { roomType: 'group' })).resolves.toEqual(room);
  await expect(createRoom('t', { roomType: 'group' })).resolves.toEqual(room);
});

it('with `rawAnswer`, returns the whole response', async () => {
  // The extra fields would be lost if a function returned only `room` or `ms_response`.
  const body = { auth: 'key:signature', room: { id: 7 }, created: true, ms_response: { inner: true } };
  fakeServer({ body });
  await expect(authorizePusherChannel('t', { socketId: '1.2', channelName: 'a' })).resolves.toEqual(body);
  await expect(startChat('t', [1])).resolves.toEqual(body);
});

it('requests the statuses of at most 200 people, and sends no request for an empty list', async () => {
  const sent = fakeServer();
  // 'x' becomes NaN and 0 isn't positive, so no valid ID is left to ask for.
  await expect(listUserStatuses('t', ['x', 0])).resolves.toEqual({ statuses: [] });
  expect(sent).toEqual([]);
  await listUserStatuses(
    't',
    Array.from({ length: 250 }, (_, index) => index + 1),
  );
  // The IDs are joined with commas, so 200 IDs split into 200 parts, the first of which also holds
  // the method and the path. The other 50 are cut off.
  expect(sent[0]?.line.split(',')).toHaveLength(MAX_STATUS_USER_IDS);
});

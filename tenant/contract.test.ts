/*
 * Sends one request for each row of a table to the mock server, and validates the response with
 * the Zod schema that the client uses. The rows share one signed-in session and the ids that
 * `beforeAll` looks up, so they build their paths and bodies in functions that run only inside the
 * test. They run in the order of the table and through the same tenant. The sign-in and the token
 * refresh have their own test, because the second request needs a token from the first.
 */
import { beforeAll, expect, test } from 'vitest';
import type { ZodType } from 'zod';
import * as schemas from '../renderer/server/apiSchemas/apiSchemas';
import { requester, type Send, signInTo } from './testing/tenantClient';
import { tenantForTests } from './testing/tenantForTests';

/**
 * These tests check the mock server's responses with the client's schemas. Without them, a mistake would often show up
 * only as missing data, because the client just logs most invalid responses.
 */
const tenant = tenantForTests();
/**
 * These four variables are set in `beforeAll`, so they are still undefined while the module loads
 * and the table of cases is built. Code that reads them has to run later, inside a test.
 */
let send: Send;
let room: number;
let group: number;
let message: number;

beforeAll(async () => {
  send = await signInTo(tenant);
  const { rooms } = (await send('GET /api/v1/chat/rooms')).body;
  // Rooms are found by name, so the tests don't depend on the ids that the server assigns. If a
  // room is missing, reading `id` throws, and the whole setup fails instead of single cases with
  // misleading paths.
  room = rooms.find((each: { name: string }) => each.name === 'product-launch').id;
  group = rooms.find((each: { name: string }) => each.name === 'Trade fair Munich').id;
  const page = (await send(`GET /api/v1/chat/rooms/${room}/messages?mark_read=false`)).body;
  // Takes the first message that has a thread, because the rows about replies and following a
  // thread need one. The other rows about a single message use it too.
  message = page.messages.find((each: { thread: unknown }) => each.thread).id;
});

const chat = '/api/v1/chat';
/**
 * A function, not a constant: a string built at this point would contain "rooms/undefined",
 * because `room` has no value yet.
 */
const inRoom = () => `${chat}/rooms/${room}`;
const ofMessage = () => `${inRoom()}/messages/${message}`;

/**
 * `line` returns the method and path, as in "GET /api/v1/chat/config". `body` is left out for
 * requests without content. `part` names the property of the response to validate when the schema
 * describes only that property, not the whole response.
 */
type Case = [name: string, line: () => string, schema: ZodType, body?: () => unknown, part?: string];

/**
 * Each row becomes a test of its own, so one invalid response doesn't stop the others from being
 * checked. The row "one message", for example, requests the path from `ofMessage` and validates
 * `body.message`. Keep rows that create something before the rows that list it, as with webhooks,
 * drafts and scheduled messages: an empty list says little about the shape of its entries.
 */
const cases: Case[] = [
  [
    'a company by e-mail address',
    () => 'POST /api/v1/businesses/by_email',
    schemas.businessesByEmailSchema,
    () => ({ email: 'sam@shared.example' }),
  ],
  ['a company by name', () => 'GET /api/v1/businesses/lookup?company_name=acme', schemas.businessesLookupSchema],
  ['the sign-in options', () => 'GET /api/v1/auth/login_config?domain=acme.localhost', schemas.loginConfigSchema],
  ['the user’s profile', () => 'GET /api/v1/auth/profile', schemas.profileResponseSchema],
  ['the data for the main window', () => 'GET /api/v1/desktop/bootstrap', schemas.desktopBootstrapSchema],
  ['the company’s colours', () => 'GET /api/v1/branding/theme', schemas.brandingThemeSchema],
  ['the settings for tasks', () => 'GET /api/v1/tasks/config', schemas.tasksConfigSchema],
  ['the chat configuration', () => `GET ${chat}/config`, schemas.chatConfigSchema],
  ['the chat settings', () => `GET ${chat}/settings`, schemas.chatSettingsSchema],
  ['the user’s rooms', () => `GET ${chat}/rooms?include_note_to_self=true`, schemas.roomPageSchema],
  ['one room', () => `GET ${inRoom()}?mark_read=false&limit=1`, schemas.chatRoomSchema, undefined, 'room'],
  ['notes to oneself', () => `POST ${chat}/rooms/note_to_self`, schemas.chatRoomSchema, () => ({}), 'room'],
  [
    'starting a direct chat',
    () => `POST ${chat}/rooms`,
    schemas.chatRoomSchema,
    () => ({ room_type: 'direct', member_user_ids: [5], other_user_id: 5 }),
  ],
  ['the members of a room', () => `GET ${inRoom()}/members`, schemas.roomMembersSchema],
  ['the members of a room who are on shift', () => `GET ${inRoom()}/on_shift`, schemas.roomOnShiftPeopleSchema],
  ['the people on shift at a location', () => `GET ${chat}/on_shift?location_id=1`, schemas.onShiftLookupSchema],
  ['the locations and roles of people on shift', () => `GET ${chat}/on_shift/options`, schemas.onShiftOptionsSchema],
  ['the people who can be mentioned', () => `GET ${inRoom()}/mentionable_users`, schemas.mentionableUsersSchema],
  [
    'changing the notifications of a room',
    () => `PATCH ${inRoom()}/notifications`,
    schemas.roomNotificationsSchema,
    () => ({ level: 'mentions' }),
  ],
  ['the user’s channels', () => `GET ${chat}/channels?filter=mine&sort=activity`, schemas.channelListSchema],
  ['one channel', () => `GET ${chat}/channels/${room}`, schemas.channelResponseSchema],
  ['channels with a similar name', () => `GET ${chat}/channels/similar?q=launch`, schemas.similarChannelsSchema],
  ['the channels that can be mentioned', () => `GET ${chat}/channels/mentionable`, schemas.mentionableChannelsSchema],
  ['the groups whose members a channel can have', () => `GET ${chat}/channels/groups?q=s`, schemas.channelGroupsSchema],
  ['rooms to copy members from', () => `GET ${chat}/member_imports/sources`, schemas.memberImportSourcesSchema],
  [
    'reading a pasted list of members',
    () => `POST ${chat}/member_imports`,
    schemas.memberImportPreviewSchema,
    () => ({ content: 'Channel: Crew\nPosting: admins\nLena Fischer\tlena@acme.example\nNobody\t' }),
  ],
  ['a search for people', () => `GET ${chat}/users/search?q=a`, schemas.userSearchSchema],
  ['the statuses of several people', () => `GET ${chat}/users/statuses?ids=1,2,3`, schemas.userStatusesSchema],
  [
    'changing the user’s status',
    () => `PUT ${chat}/status`,
    schemas.statusResponseSchema,
    () => ({ emoji: '🌴', text: 'Away', clear_after: 'today' }),
  ],
  ['the messages in a room', () => `GET ${inRoom()}/messages?mark_read=false`, schemas.messagePageSchema],
  [
    'sending a message',
    () => `POST ${inRoom()}/messages`,
    schemas.sendMessageResponseSchema,
    () => ({ body: 'Hello', client_uuid: 'a' }),
  ],
  ['one message', () => `GET ${ofMessage()}`, schemas.chatMessageSchema, undefined, 'message'],
  ['the replies in a thread', () => `GET ${ofMessage()}/thread?mark_read=false`, schemas.threadResponseSchema],
  ['the user’s threads', () => `GET ${chat}/threads`, schemas.threadListSchema],
  ['following a thread', () => `POST ${ofMessage()}/follow`, schemas.threadFollowSchema, () => ({})],
  ['the messages that mention the user', () => `GET ${chat}/mentions`, schemas.mentionListSchema],
  ['important messages', () => `GET ${chat}/rooms/${group}/important_messages`, schemas.importantMessagesSchema],
  ['translating a message', () => `POST ${ofMessage()}/translate`, schemas.translateResponseSchema, () => ({})],
  ['pinning a message', () => `POST ${ofMessage()}/pin`, schemas.messagePinResponseSchema, () => ({})],
  ['the pinned messages', () => `GET ${inRoom()}/pins`, schemas.roomPinsSchema],
  ['saving a message', () => `POST ${ofMessage()}/save`, schemas.messageSaveResponseSchema, () => ({})],
  ['the saved messages', () => `GET ${chat}/saved`, schemas.savedListSchema],
  [
    'setting a reminder',
    () => `POST ${ofMessage()}/reminder`,
    schemas.reminderSetResponseSchema,
    () => ({ preset: 'tomorrow_9am' }),
  ],
  ['the user’s reminders', () => `GET ${chat}/reminders`, schemas.reminderListSchema],
  [
    'forwarding a message',
    () => `POST ${ofMessage()}/forward`,
    schemas.forwardResponseSchema,
    () => ({ room_ids: [group], note: 'See this' }),
  ],
  [
    'marking a message as unread',
    () => `POST ${ofMessage()}/mark_unread`,
    schemas.markUnreadResponseSchema,
    () => ({}),
  ],
  [
    'saving a draft',
    () => `PUT ${inRoom()}/draft`,
    schemas.draftResponseSchema,
    () => ({ body: 'Well', mention_user_ids: [] }),
  ],
  ['loading a draft', () => `GET ${inRoom()}/draft`, schemas.draftResponseSchema],
  [
    'the number of people whom a message would notify',
    () => `POST ${inRoom()}/mention_audience`,
    schemas.mentionAudienceSchema,
    () => ({ body: '@here' }),
  ],
  [
    'creating a poll',
    () => `POST ${inRoom()}/polls`,
    schemas.pollCreateResponseSchema,
    () => ({ question: 'Tea?', options: ['Yes', 'No'], allow_multiple: false }),
  ],
  [
    'scheduling a message',
    () => `POST ${inRoom()}/scheduled_messages`,
    schemas.scheduledMessageResponseSchema,
    () => ({ body: 'Later', send_at: '2100-01-01T08:00:00Z' }),
  ],
  ['the scheduled messages', () => `GET ${inRoom()}/scheduled_messages`, schemas.scheduledMessageListSchema],
  ['a webhook', () => `POST ${inRoom()}/webhooks`, schemas.webhookCreateResponseSchema, () => ({ name: 'Alerts' })],
  ['the webhooks of a room', () => `GET ${inRoom()}/webhooks`, schemas.webhookListSchema],
  ['the files in a room', () => `GET ${inRoom()}/files`, schemas.roomFilesSchema],
  ['a search for messages', () => `GET ${chat}/search?q=tents&include_unjoined=true`, schemas.chatSearchSchema],
];

// Vitest puts the first element of the row in place of %s, so the function itself doesn't need the
// name.
test.each(cases)('the client accepts the response to this request: %s', async (_, line, schema, body, part) => {
  // The functions of the row are called here, after `beforeAll`, and therefore see the real ids.
  const response = await send(line(), body?.());
  // Checked before the schema, so that a rejected request fails with its status and not with a
  // confusing list of missing fields. Any success status will do, for example 200, 201 or 202.
  expect(response.status).toBeLessThan(300);
  // `safeParse` sets `error` only if the validation fails, so undefined means that the client
  // accepts the response. Comparing the issues instead of `success` makes a failed test print the
  // fields that are wrong. If the property named by `part` is missing, undefined is validated,
  // which a schema for an object rejects.
  expect(schema.safeParse(part ? response.body[part] : response.body).error?.issues).toBeUndefined();
});

test('the client accepts the server’s responses to a sign-in and to a token refresh', async () => {
  // This requester has no access token, as is the case for a client that hasn't signed in yet.
  const open = requester(tenant.address);
  const [robin] = tenant.accounts;
  const login = await open('POST /api/v1/auth/login', { email: robin?.email, password: robin?.password });
  expect(schemas.loginResponseSchema.safeParse(login.body).error).toBeUndefined();
  // Uses the refresh token from the login above, so the order of the two requests matters.
  const refresh = await open('POST /api/v1/auth/refresh', { refresh_token: login.body.refresh_token });
  expect(schemas.refreshResponseSchema.safeParse(refresh.body).error).toBeUndefined();
});

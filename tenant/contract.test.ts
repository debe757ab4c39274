import { beforeAll, expect, test } from 'vitest';
import type { ZodType } from 'zod';
import * as schemas from '../renderer/server/apiSchemas/apiSchemas';
import { requester, type Send, signInTo } from './testing/tenantClient';
import { tenantForTests } from './testing/tenantForTests';

/**
 * Checks the responses of the mock server with the client's schemas. The client itself only logs a wrong response, so a
 * mistake would show up as missing data elsewhere.
 */
const tenant = tenantForTests();
let send: Send;
let room: number;
let group: number;
let message: number;

beforeAll(async () => {
  send = await signInTo(tenant);
  const { rooms } = (await send('GET /api/v1/chat/rooms')).body;
  room = rooms.find((each: { name: string }) => each.name === 'product-launch').id;
  group = rooms.find((each: { name: string }) => each.name === 'Trade fair Munich').id;
  const page = (await send(`GET /api/v1/chat/rooms/${room}/messages?mark_read=false`)).body;
  message = page.messages.find((each: { thread: unknown }) => each.thread).id;
});

const chat = '/api/v1/chat';
const inRoom = () => `${chat}/rooms/${room}`;
const ofMessage = () => `${inRoom()}/messages/${message}`;

type Case = [name: string, line: () => string, schema: ZodType, body?: () => unknown, part?: string];

const cases: Case[] = [
  [
    'company by e-mail',
    () => 'POST /api/v1/businesses/by_email',
    schemas.businessesByEmailSchema,
    () => ({ email: 'sam@shared.example' }),
  ],
  ['company by name', () => 'GET /api/v1/businesses/lookup?company_name=acme', schemas.businessesLookupSchema],
  ['login configuration', () => 'GET /api/v1/auth/login_config?domain=acme.localhost', schemas.loginConfigSchema],
  ['profile', () => 'GET /api/v1/auth/profile', schemas.profileResponseSchema],
  ['bootstrap', () => 'GET /api/v1/desktop/bootstrap', schemas.desktopBootstrapSchema],
  ['theme', () => 'GET /api/v1/branding/theme', schemas.brandingThemeSchema],
  ['tasks', () => 'GET /api/v1/tasks/config', schemas.tasksConfigSchema],
  ['chat configuration', () => `GET ${chat}/config`, schemas.chatConfigSchema],
  ['chat settings', () => `GET ${chat}/settings`, schemas.chatSettingsSchema],
  ['rooms', () => `GET ${chat}/rooms?include_note_to_self=true`, schemas.roomPageSchema],
  ['room', () => `GET ${inRoom()}?mark_read=false&limit=1`, schemas.chatRoomSchema, undefined, 'room'],
  ['note to self', () => `POST ${chat}/rooms/note_to_self`, schemas.chatRoomSchema, () => ({}), 'room'],
  [
    'a new direct chat',
    () => `POST ${chat}/rooms`,
    schemas.chatRoomSchema,
    () => ({ room_type: 'direct', member_user_ids: [5], other_user_id: 5 }),
  ],
  ['members', () => `GET ${inRoom()}/members`, schemas.roomMembersSchema],
  ['room on shift', () => `GET ${inRoom()}/on_shift`, schemas.roomOnShiftPeopleSchema],
  ['on shift', () => `GET ${chat}/on_shift?location_id=1`, schemas.onShiftLookupSchema],
  ['places and roles on shift', () => `GET ${chat}/on_shift/options`, schemas.onShiftOptionsSchema],
  ['mentionable people', () => `GET ${inRoom()}/mentionable_users`, schemas.mentionableUsersSchema],
  [
    'notification level',
    () => `PATCH ${inRoom()}/notifications`,
    schemas.roomNotificationsSchema,
    () => ({ level: 'mentions' }),
  ],
  ['channels', () => `GET ${chat}/channels?filter=mine&sort=activity`, schemas.channelListSchema],
  ['channel', () => `GET ${chat}/channels/${room}`, schemas.channelResponseSchema],
  ['similar channels', () => `GET ${chat}/channels/similar?q=launch`, schemas.similarChannelsSchema],
  ['mentionable channels', () => `GET ${chat}/channels/mentionable`, schemas.mentionableChannelsSchema],
  ['groups for channels', () => `GET ${chat}/channels/groups?q=s`, schemas.channelGroupsSchema],
  ['rooms to copy people from', () => `GET ${chat}/member_imports/sources`, schemas.memberImportSourcesSchema],
  [
    'a list of people',
    () => `POST ${chat}/member_imports`,
    schemas.memberImportPreviewSchema,
    () => ({ content: 'Channel: Crew\nPosting: admins\nLena Fischer\tlena@acme.example\nNobody\t' }),
  ],
  ['people search', () => `GET ${chat}/users/search?q=a`, schemas.userSearchSchema],
  ['statuses', () => `GET ${chat}/users/statuses?ids=1,2,3`, schemas.userStatusesSchema],
  [
    'own status',
    () => `PUT ${chat}/status`,
    schemas.statusResponseSchema,
    () => ({ emoji: '🌴', text: 'Away', clear_after: 'today' }),
  ],
  ['messages', () => `GET ${inRoom()}/messages?mark_read=false`, schemas.messagePageSchema],
  [
    'sending',
    () => `POST ${inRoom()}/messages`,
    schemas.sendMessageResponseSchema,
    () => ({ body: 'Hello', client_uuid: 'a' }),
  ],
  ['one message', () => `GET ${ofMessage()}`, schemas.chatMessageSchema, undefined, 'message'],
  ['thread', () => `GET ${ofMessage()}/thread?mark_read=false`, schemas.threadResponseSchema],
  ['threads', () => `GET ${chat}/threads`, schemas.threadListSchema],
  ['following', () => `POST ${ofMessage()}/follow`, schemas.threadFollowSchema, () => ({})],
  ['mentions', () => `GET ${chat}/mentions`, schemas.mentionListSchema],
  ['important messages', () => `GET ${chat}/rooms/${group}/important_messages`, schemas.importantMessagesSchema],
  ['translation', () => `POST ${ofMessage()}/translate`, schemas.translateResponseSchema, () => ({})],
  ['pinning', () => `POST ${ofMessage()}/pin`, schemas.messagePinResponseSchema, () => ({})],
  ['pins', () => `GET ${inRoom()}/pins`, schemas.roomPinsSchema],
  ['saving', () => `POST ${ofMessage()}/save`, schemas.messageSaveResponseSchema, () => ({})],
  ['saved messages', () => `GET ${chat}/saved`, schemas.savedListSchema],
  [
    'reminding',
    () => `POST ${ofMessage()}/reminder`,
    schemas.reminderSetResponseSchema,
    () => ({ preset: 'tomorrow_9am' }),
  ],
  ['reminders', () => `GET ${chat}/reminders`, schemas.reminderListSchema],
  [
    'forwarding',
    () => `POST ${ofMessage()}/forward`,
    schemas.forwardResponseSchema,
    () => ({ room_ids: [group], note: 'See this' }),
  ],
  ['marking unread', () => `POST ${ofMessage()}/mark_unread`, schemas.markUnreadResponseSchema, () => ({})],
  [
    'saving a draft',
    () => `PUT ${inRoom()}/draft`,
    schemas.draftResponseSchema,
    () => ({ body: 'Well', mention_user_ids: [] }),
  ],
  ['a draft', () => `GET ${inRoom()}/draft`, schemas.draftResponseSchema],
  ['the audience', () => `POST ${inRoom()}/mention_audience`, schemas.mentionAudienceSchema, () => ({ body: '@here' })],
  [
    'a poll',
    () => `POST ${inRoom()}/polls`,
    schemas.pollCreateResponseSchema,
    () => ({ question: 'Tea?', options: ['Yes', 'No'], allow_multiple: false }),
  ],
  [
    'planning a message',
    () => `POST ${inRoom()}/scheduled_messages`,
    schemas.scheduledMessageResponseSchema,
    () => ({ body: 'Later', send_at: '2100-01-01T08:00:00Z' }),
  ],
  ['planned messages', () => `GET ${inRoom()}/scheduled_messages`, schemas.scheduledMessageListSchema],
  ['a webhook', () => `POST ${inRoom()}/webhooks`, schemas.webhookCreateResponseSchema, () => ({ name: 'Alerts' })],
  ['webhooks', () => `GET ${inRoom()}/webhooks`, schemas.webhookListSchema],
  ['files', () => `GET ${inRoom()}/files`, schemas.roomFilesSchema],
  ['search', () => `GET ${chat}/search?q=tents&include_unjoined=true`, schemas.chatSearchSchema],
];

test.each(cases)('the client accepts the response to this request: %s', async (_, line, schema, body, part) => {
  const answer = await send(line(), body?.());
  expect(answer.status).toBeLessThan(300);
  expect(schema.safeParse(part ? answer.body[part] : answer.body).error?.issues).toBeUndefined();
});

test('the client accepts the responses to signing in and to refreshing a token', async () => {
  const open = requester(tenant.address);
  const [robin] = tenant.accounts;
  const login = await open('POST /api/v1/auth/login', { email: robin?.email, password: robin?.password });
  expect(schemas.loginResponseSchema.safeParse(login.body).error).toBeUndefined();
  const refresh = await open('POST /api/v1/auth/refresh', { refresh_token: login.body.refresh_token });
  expect(schemas.refreshResponseSchema.safeParse(refresh.body).error).toBeUndefined();
});

/*
 * Checks the schemas for saved items, room tools and member imports against small responses. Each
 * row names the case and gives the schema, the response and the outcome: `same` when nothing may
 * change, `refused` when parsing must fail, or the exact result when keys are dropped. Together
 * the rows fix which fields are required and which may be null or missing.
 */
import { describe } from 'vitest';
import { memberImportPreviewSchema } from './memberImport';
import {
  cardDecideResponseSchema,
  escalationResponseSchema,
  onShiftLookupSchema,
  pollResponseSchema,
  roomNotificationsSchema,
  statusResponseSchema,
  webhookCreateResponseSchema,
} from './roomTools';
import { messagePinResponseSchema, messageSaveResponseSchema, reminderListSchema, roomPinsSchema } from './savedItems';
import { refused, same, testResponses } from './testResponses';

// A missing answer differs from a negative one: `saved: false` passes, but a response without
// `saved` is refused.
describe('schemas for server responses about saved items', () => {
  // The pins themselves may be anything, even null, but the `pins` key has to exist. Reminders are
  // stricter: one without an ID fails the whole list instead of being dropped.
  testResponses([
    ['a message that is no longer saved', messageSaveResponseSchema, { saved: false }, same],
    [
      'a response that does not say whether the message is saved',
      messageSaveResponseSchema,
      { message_id: 1 },
      refused,
    ],
    ['pins of any shape', roomPinsSchema, { pins: [1, null, { id: 2 }] }, same],
    ['no pins', roomPinsSchema, {}, refused],
    ['an empty response to pinning a message', messagePinResponseSchema, {}, same],
    ['a reminder', reminderListSchema, { reminders: [{ id: 1, remind_at: 1_767_600_000 }] }, same],
    ['a reminder without id', reminderListSchema, { reminders: [{ remind_at: 1 }] }, refused],
  ]);
});

// Covers the difference between "nothing there" and "malformed": a null status, an empty list of
// people and a missing escalation pass, while a missing list of people is refused.
describe('schemas for server responses about room tools, such as polls and webhooks', () => {
  // A minimal valid webhook. The rows add keys to it or leave out the address beside it.
  const webhook = { id: 1, name: 'Builds' };
  // The webhook row is the only one here that expects a changed value: `extra` stays on the
  // webhook, but `email` is removed from its creator. The vote '0' is refused because indexes
  // aren't converted from strings.
  testResponses([
    ['a cleared status', statusResponseSchema, { status: null }, same],
    ['a status', statusResponseSchema, { status: { dnd: true, dnd_until: '2026-01-05' } }, same],
    ['the default notifications', roomNotificationsSchema, { notify_level: 'all', notify_level_setting: null }, same],
    ['an unknown notification level', roomNotificationsSchema, { notify_level: 'muted' }, refused],
    [
      'a card with its own data',
      cardDecideResponseSchema,
      { card: { id: 1, status: 'done', row: { any: [1] } } },
      same,
    ],
    ['a card without status', cardDecideResponseSchema, { card: { id: 1 } }, refused],
    ['nobody on shift', onShiftLookupSchema, { people: [], room: null }, same],
    ['a shift response without the list of people', onShiftLookupSchema, { location: null }, refused],
    [
      'a webhook with undeclared keys (only those of its creator are dropped)',
      webhookCreateResponseSchema,
      { webhook: { ...webhook, extra: 1, created_by: { id: 1, email: 'a@example.com' } }, url: 'https://a' },
      { webhook: { ...webhook, extra: 1, created_by: { id: 1 } }, url: 'https://a' },
    ],
    ['a new webhook without address', webhookCreateResponseSchema, { webhook }, refused],
    ['a poll without options', pollResponseSchema, { poll: { id: 1, my_votes: [0] } }, same],
    ['a vote that is a string', pollResponseSchema, { poll: { id: 1, my_votes: ['0'] } }, refused],
    ['no escalation', escalationResponseSchema, {}, same],
  ]);
});

// Null is accepted for `list`, but a row or a photo needs a status and a candidate needs an ID.
// Counts must be real numbers, so '1' is refused.
describe('schemas for server responses about member imports', () => {
  // Contains an undeclared key, so the first row also shows that such keys of a candidate are
  // kept.
  const candidate = { id: 1, name: 'Ann', hinted: true, extra: 1 };
  testResponses([
    [
      'a preview',
      memberImportPreviewSchema,
      { rows: [{ status: 'choose', candidates: [candidate] }], list: null },
      same,
    ],
    ['a row without status', memberImportPreviewSchema, { rows: [{ index: 0 }] }, refused],
    ['a candidate without id', memberImportPreviewSchema, { rows: [{ status: 'choose', candidates: [{}] }] }, refused],
    ['a photo without status', memberImportPreviewSchema, { rows: [], photo: { url: 'https://a' } }, refused],
    ['a count that is a string', memberImportPreviewSchema, { rows: [], counts: { found: '1' } }, refused],
  ]);
});

/*
 * Checks that the client's readers cope with responses that differ from what they expect. Setup
 * signs in to a test tenant and finds or creates the records that the paths need. Each entry of
 * `cases` pairs a real endpoint with the reader that the client uses for it, and both tests run
 * over the whole table. The first test damages one record in each list and expects the others to
 * survive. The second turns ids into strings and expects the same result as with the original ids.
 */
import { beforeAll, expect, test } from 'vitest';
import { z } from 'zod';
import { isRecord } from '../common/isRecord';
import { toActionItems } from '../renderer/aiNotepad/records/actionItemRecords';
import { meetingCursorPage } from '../renderer/aiNotepad/records/meetingRecords';
import { notebooksResponse } from '../renderer/aiNotepad/records/notebookRecords';
import { noteTemplatesResponse } from '../renderer/aiNotepad/records/settingsRecords';
import { rosterResponse } from '../renderer/aiNotepad/records/sharingRecords';
import { NotepadTranscript } from '../renderer/aiNotepad/records/transcriptRecords';
import { toAskAiThread } from '../renderer/askAi/records/toAskAiThread';
import { CalendarConfig, CalendarPeopleAnswer, CalendarRangeAnswer } from '../renderer/calendar/calendarSchemas';
import { toIncomingWebhook } from '../renderer/channels/webhooks/incomingWebhook';
import * as home from '../renderer/home/homeSchemas';
import { desktopBootstrapSchema } from '../renderer/server/apiSchemas/desktop';
import { driveItemPageSchema } from '../renderer/server/apiSchemas/drive';
import { chatSearchSchema } from '../renderer/server/apiSchemas/messages';
import { recordingCommentsSchema, recordingListSchema } from '../renderer/server/apiSchemas/recorder';
import { userSearchSchema } from '../renderer/server/apiSchemas/rooms';
import { safeParseResponse } from '../renderer/server/apiSchemas/schemaParts';
import { chatAdapters } from '../renderer/server/chatAdapters/chatAdapters';
import { toScheduledMessage } from '../renderer/server/chatAdapters/messageExtras';
import { eachOf } from '../renderer/server/chatAdapters/valueRules';
import { demoCompanies } from './demoData/demoCompanies';
import { type Send, signInTo } from './testing/tenantClient';
import { tenantForTests } from './testing/tenantForTests';

/**
 * Servers of other versions may send a record that this client can't read. The client must still show all other
 * records.
 */
const tenant = tenantForTests({ seed: demoCompanies(), now: () => Date.parse('2026-03-10T08:00:00+01:00') });
/**
 * These are filled in by `beforeAll`, so they may be read only while a test runs, not while the
 * table of cases is built.
 */
let send: Send;
let note: number;
let recording: number;
let room: string;

beforeAll(async () => {
  send = await signInTo(tenant);
  note = (await send('GET /api/v1/ai_notepad/meetings?filter=meetings')).body.meetings[0].id;
  const { recordings } = (await send('GET /api/v1/recorder/recordings?scope=all')).body;
  // Takes a recording that has comments, because the test of the comments fails on an empty list.
  recording = recordings.find((each: { comments_count: number }) => each.comments_count > 0).id;
  const { rooms } = (await send('GET /api/v1/chat/rooms')).body;
  room = `/api/v1/chat/rooms/${rooms.find((each: { name: string }) => each.name === 'product-launch').id}`;
  // Creates two webhooks and two scheduled messages, so one valid record is left when the first is
  // damaged. The sending date lies far after the tenant's fixed clock.
  for (const name of ['Shop', 'Stock']) {
    await send(`POST ${room}/webhooks`, { name });
    await send(`POST ${room}/scheduled_messages`, { body: name, send_at: '2100-01-01T08:00:00Z' });
  }
});

type Path = readonly string[];
/**
 * Follows the names into nested objects and gives `undefined` as soon as one is missing. An empty
 * path returns the response itself, which covers responses that are a bare list.
 */
const at = (response: unknown, path: Path): unknown =>
  path.reduce<unknown>((value, name) => (isRecord(value) ? value[name] : undefined), response);

/**
 * Returns the path of each list of records in a response, for example `['recordings']`. Lists inside a record are left
 * out.
 */
const listsIn = (value: unknown, path: Path = []): Path[] => {
  // Only the first element is examined, so empty lists and lists of plain values are skipped. For
  // example, `{ rooms: [{ id: 1 }], total: 1 }` gives `[['rooms']]`.
  if (Array.isArray(value)) return isRecord(value[0]) ? [path] : [];
  return isRecord(value) ? Object.keys(value).flatMap((name) => listsIn(value[name], [...path, name])) : [];
};

/** For lists that the client reads without a schema. Returns an object with a `parse` function, like a schema. */
const each = (name: string, toRow: (record: unknown) => unknown) => {
  const rowsOf = (list: unknown) => eachOf(list, (record) => toRow(record));
  // The result has the same shape as the response, a bare list or an object with the list under
  // `name`. So a path found in the response also leads to the rows that were read.
  return {
    parse: (response: unknown) =>
      Array.isArray(response) ? rowsOf(response) : { [name]: rowsOf(at(response, [name])) },
  };
};

const section = (name: string) => `/api/v1/home?surface=desktop&section=${name}`;
/**
 * The paths are functions because `note`, `recording` and `room` have no value yet when this table
 * is created.
 */
const cases: [name: string, path: () => string, reader: { parse: (response: unknown) => unknown }][] = [
  ['the list of apps', () => '/api/v1/desktop/bootstrap', desktopBootstrapSchema],
  ['the open requests', () => section('attention'), home.AttentionAnswer],
  ['the suggested tasks', () => section('focus'), home.FocusAnswer],
  ['today’s events', () => section('schedule'), home.ScheduleAnswer],
  ['leave and recognition', () => section('you'), home.YouAnswer],
  ['documents to review', () => section('review'), home.ReviewAnswer],
  ['the weekly summary', () => section('week'), home.WeekAnswer],
  ['the calendar’s settings', () => '/api/v1/calendar/config', CalendarConfig],
  ['calendar events', () => '/api/v1/calendar/range?source=native&from=2026-03-01&to=2026-04-05', CalendarRangeAnswer],
  ['people to invite', () => '/api/v1/calendar/people?q=e', CalendarPeopleAnswer],
  ['recent files', () => '/api/v1/drive/recent?page=1&per_page=100&via=desktop', driveItemPageSchema],
  ['recordings', () => '/api/v1/recorder/recordings?scope=all', recordingListSchema],
  ['comments', () => `/api/v1/recorder/recordings/${recording}/comments`, recordingCommentsSchema],
  ['notes', () => '/api/v1/ai_notepad/meetings?sort=edited&page=1', meetingCursorPage],
  ['notebooks', () => '/api/v1/ai_notepad/notebooks', notebooksResponse],
  ['templates', () => '/api/v1/ai_notepad/note_templates', noteTemplatesResponse],
  ['a transcript', () => `/api/v1/ai_notepad/meetings/${note}/transcript`, NotepadTranscript],
  ['the members of a note', () => `/api/v1/ai_notepad/meetings/${note}/members`, rosterResponse],
  [
    'action items',
    () => '/api/v1/ai_notepad/action_items?assignee=me',
    each('action_items', (item) => toActionItems([item])[0] ?? null),
  ],
  ['conversations with Ask AI', () => '/api/v1/ask_ai/conversations', each('conversations', toAskAiThread)],
  ['chats', () => '/api/v1/chat/rooms', each('rooms', chatAdapters.toChat)],
  ['messages', () => `${room}/messages`, each('messages', (message) => chatAdapters.toMessage(message))],
  ['members', () => `${room}/members`, each('members', chatAdapters.toMember)],
  ['pinned messages', () => `${room}/pins`, each('pins', (pin) => chatAdapters.toPinnedItem(pin))],
  ['scheduled messages', () => `${room}/scheduled_messages`, each('scheduled_messages', toScheduledMessage)],
  ['webhooks', () => `${room}/webhooks`, each('webhooks', toIncomingWebhook)],
  ['channels', () => '/api/v1/chat/channels', each('channels', chatAdapters.toChannelRow)],
  ['threads', () => '/api/v1/chat/threads', each('threads', chatAdapters.toThreadCard)],
  ['mentions', () => '/api/v1/chat/mentions', each('mentions', chatAdapters.toMentionRow)],
  ['saved messages', () => '/api/v1/chat/saved', each('saved', chatAdapters.toSavedRow)],
  ['reminders', () => '/api/v1/chat/reminders', each('reminders', chatAdapters.toReminderRow)],
  ['the results of a message search', () => '/api/v1/chat/search?q=tent', chatSearchSchema],
  ['the results of a people search', () => '/api/v1/chat/users/search?q=e', userSearchSchema],
];

test.each(cases)(
  'when the server sends %s with one invalid record, the client still shows the other records',
  async (_name, path, reader) => {
    const { body } = await send(`GET ${path()}`);
    const whole = reader.parse(body);
    // Lists that the reader doesn't return are left out, since there is nothing to compare for
    // them.
    const lists = listsIn(body).filter((list) => at(whole, list) !== undefined);
    // Without this check, a case with no lists would pass without having tested anything.
    expect(lists).not.toEqual([]);
    for (const list of lists) {
      const records = at(whole, list) as object[];
      // The undamaged response must be read completely. Otherwise a record that was already lost
      // would make the comparisons below meaningless.
      expect(records, list.join('.')).toHaveLength((at(body, list) as object[]).length);
      // Damage is done to a copy, so `body` stays intact for the next list.
      const odd = structuredClone(body);
      const [first] = at(odd, list) as object[];
      const readWith = (record: unknown) => {
        // Replaces the first record in the same copy each time, so a call overwrites the damage of
        // the call before.
        (at(odd, list) as unknown[])[0] = record;
        return at(reader.parse(odd), list) as object[];
      };
      // Three kinds of damage: a record with none of the expected fields, no record at all, and a
      // complete record whose id is a string that isn't a number.
      for (const record of [{ unheard_of: 1 }, null, { ...first, id: 'a1' }]) {
        const read = readWith(record);
        // The reader may drop the odd record or still return something for it. With three records,
        // two rows give slice(0) and three rows give slice(1), and both must equal the second and
        // third record. If a valid record were lost as well, the rows would no longer match.
        expect(read.slice(read.length - records.length + 1), list.join('.')).toEqual(records.slice(1));
      }
      // An additional unknown field must not cost the record its place, so here the full number of
      // rows is expected. `first` was taken before the replacements, so it is still the original
      // record.
      expect(readWith(Object.assign(structuredClone(first as object), { unheard_of: 1 })), list.join('.')).toHaveLength(
        records.length,
      );
    }
  },
);

/** Converts ids to strings, as some servers send them. */
const idsAsTexts = (value: unknown, name = ''): unknown => {
  // Elements are judged by the name of their list, so the numbers in `member_ids: [1, 2]` become
  // strings too.
  if (Array.isArray(value)) return value.map((element) => idsAsTexts(element, name));
  if (isRecord(value)) {
    return Object.fromEntries(Object.entries(value).map(([key, inner]) => [key, idsAsTexts(inner, key)]));
  }
  // Matches names such as `id`, `room_id`, `user_ids` and `roomId`, but not `paid`, where the
  // letters before `id` belong to the same word. Numbers under other names, such as counts, stay
  // numbers.
  return typeof value === 'number' && /(^|_)ids?$|Ids?$/.test(name) ? String(value) : value;
};

test.each(cases)('the client accepts %s with ids that are strings', async (_name, path, reader) => {
  const { body } = await send(`GET ${path()}`);
  const read = (response: unknown) => {
    // Zod schemas are run through `safeParseResponse`, while the objects made by `each` have just
    // their own `parse`.
    const data = reader instanceof z.ZodType ? safeParseResponse(reader, response).data : reader.parse(response);
    // The round trip through JSON removes undefined fields. Ids in the result are then turned into
    // strings on both sides, so a reader may return 5 or "5" for the same id.
    return idsAsTexts(JSON.parse(JSON.stringify(data)));
  };
  // Compares content as well as success: a reader that accepts string ids but drops records or
  // fields because of them fails here.
  expect(read(idsAsTexts(body))).toEqual(read(body));
});

/*
 * Sends requests to a simulated tenant as two signed-in users and checks the answers, first
 * against the client's own schemas and then in longer scenarios. All tests share one tenant with a
 * fixed clock, so what one test changes is still there for the next. The control object sets up
 * what a scenario needs without a request, such as a series or an approval. The scenarios then
 * read the state again through the API after each important step.
 */
import { beforeAll, expect, test } from 'vitest';
import type { ZodType } from 'zod';
import * as calendarSchemas from '../renderer/calendar/calendarSchemas';
import * as homeSchemas from '../renderer/home/homeSchemas';
import { demoCompanies } from './demoData/demoCompanies';
import { type Send, signInTo } from './testing/tenantClient';
import { tenantForTests } from './testing/tenantForTests';

/**
 * A Tuesday. The dates below are chosen around it, so they must move with it.
 */
const NOW = Date.parse('2026-03-10T08:00:00+01:00');
const tenant = tenantForTests({ seed: demoCompanies(), now: () => NOW });
let robin: Send;
let lena: Send;

beforeAll(async () => {
  robin = await signInTo(tenant);
  lena = await signInTo(
    tenant,
    tenant.accounts.find(({ name }) => name === 'Lena Fischer'),
  );
});

const home = (section: string) => `GET /api/v1/home?surface=desktop&section=${section}`;
/**
 * The default range contains 29 March, when clocks change in Berlin, so the series test sees both
 * offsets.
 */
const range = (source: string, from = '2026-03-01', to = '2026-04-05') =>
  `GET /api/v1/calendar/range?source=${source}&from=${from}&to=${to}`;

const cases: [string, ZodType][] = [
  [home('attention'), homeSchemas.AttentionAnswer],
  [home('focus'), homeSchemas.FocusAnswer],
  [home('schedule'), homeSchemas.ScheduleAnswer],
  [`${home('schedule')}&calendars=connected`, homeSchemas.ScheduleAnswer],
  [home('you'), homeSchemas.YouAnswer],
  [home('review'), homeSchemas.ReviewAnswer],
  [home('week'), homeSchemas.WeekAnswer],
  ['GET /api/v1/chat/reminders?include_delivered=today', homeSchemas.RemindersAnswer],
  ['GET /api/v1/calendar/config', calendarSchemas.CalendarConfig],
  [range('native'), calendarSchemas.CalendarRangeAnswer],
  [range('private'), calendarSchemas.CalendarRangeAnswer],
  [range('leave'), calendarSchemas.CalendarRangeAnswer],
  ['GET /api/v1/calendar/people?q=len', calendarSchemas.CalendarPeopleAnswer],
];

test.each(cases)('the request %s returns data that the client accepts', async (line, schema) => {
  const { status, body } = await robin(line);
  expect(status).toBe(200);
  // Comparing the issues instead of a success flag makes a failed test print which fields are
  // wrong.
  expect(schema.safeParse(body).error?.issues).toBeUndefined();
  // Each kind of answer keeps its entries under another key. An empty list is not nullish, so it
  // is chosen here and fails the next check. An answer without any of these keys is wrapped in a
  // list.
  const list = body.events ?? body.items ?? body.lines ?? body.reminders ?? body.sources ?? body.people ?? [body];
  expect(list).not.toEqual([]);
});

/**
 * The times are local to the zone in `tz`, so 10:00 here means 10:00+01:00. Tests spread this
 * object and replace single fields.
 */
const draft = {
  title: 'Kites',
  description_rich: 'Bring <one>\nor two',
  tz: 'Europe/Berlin',
  all_day: false,
  start_at_local: '2026-03-12T10:00',
  end_at_local: '2026-03-12T11:00',
  location_mode: 'physical',
  location_physical: 'Beach',
  visibility: 'public',
};

/**
 * Returns the id of the first match, and throws when nobody matches.
 */
async function peopleNamed(name: string): Promise<string> {
  return (await robin(`GET /api/v1/calendar/people?q=${name}`)).body.people[0].id;
}

/**
 * Filters by title, so the events from the demo data don't affect the counts.
 */
const kites = async (send: Send) =>
  (await send(range('native'))).body.events.filter(({ title }: { title: string }) => title === 'Kites');

test('the organizer can create, change and delete an event, and a guest can decline it', async () => {
  const body = { ...draft, invitee_ids: [await peopleNamed('Lena')] };
  // Every call uses the same idempotency key. Only the body decides whether the server repeats its
  // first answer or reports a conflict.
  const create = (given: object) =>
    robin('POST /api/v1/calendar/events?surface=desktop', given, { 'idempotency-key': 'k' });
  const made = await create(body);
  expect(calendarSchemas.CalendarEventDetail.safeParse(made.body.event).error?.issues).toBeUndefined();
  expect((await create(body)).body).toEqual(made.body);
  expect((await create({ ...body, title: 'Dragons' })).body.error.code).toBe('idempotency_conflict');
  // Three requests were sent, but the repeated one and the conflicting one added no event.
  expect(await kites(robin)).toHaveLength(1);

  const { id, revision } = made.body.event;
  const path = `/api/v1/calendar/events/${id}`;
  const { tz, all_day, end_at_local } = draft;
  const times = { tz, all_day, start_at_local: '2026-03-12T10:30', end_at_local };
  // The title and visibility are left out on purpose: the check after the change expects them to
  // be kept. An empty `occurrence_id` means the whole event.
  const change = { ...times, revision, occurrence_id: '' };
  expect((await lena(`PATCH ${path}?surface=desktop`, change)).status).toBe(403);
  const { event } = (await robin(`PATCH ${path}?surface=desktop`, change)).body;
  expect(event).toMatchObject({ title: 'Kites', start: '2026-03-12T10:30:00+01:00', visibility: 'public' });
  // The first change raised the revision from 1 to 2, but this request still carries 1.
  expect((await robin(`PATCH ${path}?surface=desktop`, change)).body.error.code).toBe('stale_event');

  // A function, because the list is read both before and after the response.
  const invites = async () => (await lena('GET /api/v1/calendar/pending_invites?limit=30&cursor=')).body.rows;
  expect(await invites()).toContainEqual(expect.objectContaining({ event_id: id, title: 'Kites' }));
  const decline = { state: 'no', comment: '', decline_reason_key: '' };
  // The refused response must not count as one, since the next request sends the same answer with
  // a reason.
  expect((await lena(`POST ${path}/rsvps`, decline)).body.error.code).toBe('reason_required');
  expect((await lena(`POST ${path}/rsvps`, { ...decline, decline_reason_key: 'away' })).status).toBe(200);
  expect(await invites()).not.toContainEqual(expect.objectContaining({ event_id: id }));

  // The revision is 2 because only one change has succeeded. Lena's response doesn't raise it.
  // Another change above would need a higher number here.
  await robin(`DELETE ${path}?surface=desktop&revision=2&occurrence_id=`);
  expect([await kites(robin), await kites(lena)]).toEqual([[], []]);
  expect((await lena(`GET ${path}/desktop_detail`)).status).toBe(404);
});

test('users can change one day of a series, and the server reports a calendar that can’t be loaded', async () => {
  // A weekly series on Mondays. It can use the title "Kites" again because the previous test has
  // deleted its own event.
  const { id } = tenant.control.addEvent({
    from: 'Robin Hale',
    title: 'Kites',
    start: '2026-03-02T08:00',
    end: '2026-03-02T08:15',
    repeat: { every: 'week' },
  });
  const path = `/api/v1/calendar/events/${id}`;
  const times = { start_at_local: '2026-03-17T09:00', end_at_local: '2026-03-17T09:15' };
  // Moves Monday 16 March to Tuesday 17 March. The occurrence keeps its original date as its id,
  // and the title from the draft lets the filter still find it.
  const change = { ...draft, ...times, revision: '1', occurrence_id: '2026-03-16' };
  expect((await robin(`PATCH ${path}?surface=desktop`, change)).status).toBe(200);
  await robin(`DELETE ${path}?surface=desktop&revision=2&occurrence_id=2026-03-23`);
  // The 16th appears as the 17th, and the 23rd is gone. The 30th is still at 08:00 local time, now
  // with the summer offset. The next Monday, 6 April, is after the range.
  expect((await kites(robin)).map(({ start }: { start: string }) => start)).toEqual([
    '2026-03-02T08:00:00+01:00',
    '2026-03-09T08:00:00+01:00',
    '2026-03-17T09:00:00+01:00',
    '2026-03-30T08:00:00+02:00',
  ]);
  // 24 March is a Tuesday, on which the series neither repeats nor has a change.
  expect((await robin(`GET ${path}/occurrences/2026-03-24`)).status).toBe(404);

  tenant.control.setCalendar({ failing: ['private'] });
  expect((await robin(range('private'))).body).toMatchObject({ status: 'error', complete: false, events: [] });
  // The schedule is still returned when a calendar fails, and names it by its label, not its id.
  expect((await robin(`${home('schedule')}&calendars=connected`)).body.degraded).toEqual(['Private']);
  // The tenant is shared, so the simulated error must be removed again.
  tenant.control.setCalendar({ failing: [] });
});

test('a request on the Today page can be rejected only once', async () => {
  const { card } = tenant.control.askApproval({
    from: 'Lena Fischer',
    of: 'Robin Hale',
    subject: 'A kite',
    needsReason: true,
  });
  const waiting = async () => (await robin(home('attention'))).body.waiting_on_you.to_decide;
  // The count is remembered so that the check below is relative and allows for other waiting
  // requests.
  const { count, items } = await waiting();
  expect(items[0]).toMatchObject({ id: card, title: 'A kite', decline_needs_reason: true });
  const decide = (reason: string) =>
    robin('POST /api/v1/home/waiting_on_you/decide', {
      source: items[0].source,
      id: card,
      verdict: 'reject',
      reason,
      surface: 'today',
    });
  // A refusal for the missing reason leaves the request undecided, so the next call can still
  // reject it.
  expect((await decide('')).status).toBe(422);
  expect((await decide('Too windy')).body.waiting_on_you.to_decide_count).toBe(count - 1);
  // The second rejection gets a conflict, along with a card that tells what was decided.
  const again = await decide('Too windy');
  expect([again.status, again.body.card]).toMatchObject([409, { status: 'gone', outcome: 'rejected' }]);
});

test('a repeated request creates only one task, and completing a note’s action item completes its task', async () => {
  const create = (title: string, key: string) => robin('POST /api/v1/tasks', { title }, { 'idempotency-key': key });
  const first = await create('Fly', 'a');
  expect((await create('Fly', 'a')).body).toEqual(first.body);
  await create('Land', 'b');
  // Three requests created two tasks. The list is compared as a whole, so a task created earlier
  // through the API would break this check.
  expect(tenant.control.tasksMade().map(({ title }) => title)).toEqual(['Fly', 'Land']);
  // A title of only spaces counts as missing.
  expect((await robin('POST /api/v1/tasks', { title: ' ' })).body.error.code).toBe('missing_params');

  const { task } = tenant.control.sendTask({ from: 'Lena Fischer', to: 'Robin Hale', title: 'Wind' });
  // With a limit of 1, this relies on the new item being the first in the list, before and after
  // it is completed.
  const own = async () => (await robin('GET /api/v1/ai_notepad/action_items?assignee=me&limit=1')).body.action_items[0];
  expect(await own()).toMatchObject({ title: 'Wind', task: { id: task, status: 'open' } });
  await robin(`PATCH /api/v1/ai_notepad/action_items/${(await own()).id}`, { done: true });
  expect(await own()).toMatchObject({ status: 'completed', task: { status: 'completed' } });
});

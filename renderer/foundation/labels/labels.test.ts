// @vitest-environment jsdom
import { describe, expect, it } from 'vitest';
import {
  approvalCardActLabel,
  approvalCardDoneLabel,
  approvalCardKindLabel,
  approvedLabel,
  declinedLabel,
} from './approvalCardLabels';
import {
  calendarSummaryLines,
  type DayEvent,
  dayHeading,
  joinableUrl,
  mergeEvents,
  reviewChangedLabel,
  splitDayEvents,
} from './scheduleRules';
import { newReplyFromLabel, roomLabel, threadsYouFollowLabel } from './threadLabels';

/**
 * The "Z" makes this UTC, like the events below, so the results don't depend on the machine's time
 * zone.
 */
const at = (clock: string) => Date.parse(`2024-03-05T${clock}Z`);
/**
 * `fields` is spread last, so a test can override any default, even with undefined.
 */
const event = (key: string, from: string, to: string, fields: Partial<DayEvent> = {}): DayEvent => ({
  key,
  title: key,
  start: `2024-03-05T${from}:00Z`,
  end: `2024-03-05T${to}:00Z`,
  all_day: false,
  ...fields,
});

it('labels threads and their replies', () => {
  // Null means that the total is unknown, so the second number is shown with a plus. Zero is a
  // real total and must not fall back to 20.
  expect([threadsYouFollowLabel(null, 20, true), threadsYouFollowLabel(0, 20, true)]).toEqual([
    'Threads you follow · 20+',
    'Threads you follow · 0',
  ]);
  expect([[{ userName: ' Ann ' }], [{ userName: ' ' }], [{}, {}]].map(newReplyFromLabel)).toEqual([
    'New reply from Ann',
    '1 new reply',
    '2 new replies',
  ]);
  expect([{ roomName: 'ops', roomKind: 'channel' }, { roomName: 'Ann' }, {}].map(roomLabel)).toEqual([
    '#ops',
    'Ann',
    '',
  ]);
});

describe('a day’s events', () => {
  it('are merged by key, those of the whole day first, then by start and title', () => {
    // "b" occurs twice, and the entry from the earlier list wins, so it sorts at 10:00 rather than
    // 08:00. "a" and "c" both start at 09:00, so the title decides. "d" comes first despite its
    // 12:00 start, because an undefined `all_day` counts as the whole day.
    const merged = mergeEvents(
      [event('b', '10:00', '11:00', { title: 'first' }), event('c', '09:00', '10:00')],
      undefined,
      [
        event('b', '08:00', '09:00'),
        event('a', '09:00', '10:00'),
        event('d', '12:00', '13:00', { all_day: undefined }),
      ],
    );
    expect(merged.map(({ title }) => title)).toEqual(['d', 'a', 'c', 'first']);
  });

  it('fall into past, next and later', () => {
    const events = [event('a', '09:00', '10:00'), event('b', '10:00', '11:00'), event('c', '12:00', '13:00')];
    // The end is exclusive and the start inclusive: at 10:00, "a" is already past and "b" is
    // current.
    expect(splitDayEvents(events, at('10:00'))).toEqual({
      allDay: [],
      earlier: [events[0]],
      focal: events[1],
      later: [events[2]],
    });
    expect(splitDayEvents(events, at('13:00'))).toMatchObject({ earlier: events, focal: null, later: [] });
    const day = { date: '2024-03-05', zone: 'Asia/Tokyo', events };
    // At 11:00, "b" has just ended, so "c" is next. Its 12:00 UTC is 9:00 PM in Tokyo. At 10:00,
    // "b" is running, and no next time is named.
    expect(calendarSummaryLines(day, at('11:00'))).toEqual(['Tuesday, March 5', '3 on your calendar, next at 9:00 PM']);
    expect(calendarSummaryLines(day, at('10:00'))[1]).toBe('3 on your calendar');
    expect(calendarSummaryLines({ events }, at('10:00'))).toEqual([]);
  });

  // Joining is possible from 15 minutes before the start until just before the end. The last row
  // is within that time, so only its scheme can rule it out.
  it.each([
    ['09:44:59.999', 'HTTPS://meet.test/1', false],
    ['09:45', 'HTTPS://meet.test/1', true],
    ['10:59:59', 'HTTPS://meet.test/1', true],
    ['11:00', 'HTTPS://meet.test/1', false],
    ['10:30', 'javascript:alert(1)', false],
  ])('can be joined at %s by %s: %s', (clock, url, canJoin) => {
    expect(joinableUrl(event('a', '10:00', '11:00', { join_url: url }), at(clock))).toBe(canJoin ? url : null);
  });
});

it('names dates', () => {
  expect(dayHeading('2024-12-31')).toBe('Tuesday, December 31');
  const newYear = '2024-01-01T03:00:00Z';
  // 03:00 UTC on January 1 is still 22:00 on December 31 in New York, so the zone changes both the
  // month and the year. The year is named only when it differs from the current one.
  expect([
    reviewChangedLabel(newYear, 'America/New_York', at('10:00')),
    reviewChangedLabel(newYear, 'UTC', at('10:00')),
    reviewChangedLabel('soon', null, 0),
  ]).toEqual(['changed in December 2023', 'changed in January', null]);
});

describe('an approval card', () => {
  const card = (kind: string, row = {}) => ({ kind, row });

  it('tells who decided, in the app’s own wording if it has one', () => {
    const plain = card('approval');
    expect([approvedLabel(plain), approvedLabel(plain, 'Ann'), declinedLabel(plain, 'Ann', 'Chat')]).toEqual([
      'Approved',
      'Approved by Ann',
      'Declined by Ann, Chat',
    ]);
    // For a rejection, the key "sent_back" takes precedence over the label "Zurück".
    const own = card('approval', { approvedLabel: 'Paid', rejectedLabel: 'Zurück', rejectedKey: 'sent_back' });
    expect([approvedLabel(own), approvedLabel(own, 'Ann', 'Chat'), declinedLabel(own, 'Ann')]).toEqual([
      'Paid',
      'Paid by Ann, Chat',
      'Sent back by Ann',
    ]);
    // Plain objects inherit `constructor`, so a careless lookup by key would find a function. `$&`
    // and `{{name}}` must also survive literally, although string replacement or templates could
    // expand them.
    expect(approvalCardDoneLabel('constructor', '$& {{name}}', 'Ann')).toBe('$& {{name}} by Ann');
  });

  it.each([
    ['approval', 'Approval', 'Acknowledge'],
    ['notice', 'To see', 'Mark as seen'],
    ['open_shift', 'Open shift', 'Claim shift'],
  ])('of the kind %s says "%s" and offers "%s"', (kind, label, act) => {
    expect([approvalCardKindLabel(card(kind)), approvalCardActLabel(card(kind))]).toEqual([label, act]);
    // The row's own label replaces the default of each kind.
    expect(approvalCardActLabel(card(kind, { actLabel: 'Go' }))).toBe('Go');
  });
});

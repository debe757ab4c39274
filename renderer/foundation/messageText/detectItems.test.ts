/*
 * Tests the way of an item from plain text to a link: detection, the parsing of times, the links
 * in a Markdown tree, and the addresses for phone numbers and references. The tables compare short
 * strings or parsed objects, so a new case usually needs just one more row. The tests share no
 * state and can run in any order.
 */
import { describe, expect, it } from 'vitest';
import { detectedItemsPlugin, parseDetectedLink } from './detectedItemsPlugin';
import { detectItems, phoneHref, referencePath } from './detectItems';
import { parseDetectedTime } from './parseDetectedTime';

/**
 * Shows which detector won and the order of the items. The indexes `start` and `end` are not
 * compared.
 */
const found = (text: string) => detectItems(text).map((item) => `${item.kind}:${item.text}`);

describe('detected items', () => {
  it.each([
    ['see https://x.example/a(b). Or www.y.example, ok', ['link:https://x.example/a(b)', 'link:www.y.example']],
    [
      '见https://x.example/a。谢谢（https://x.example/你好）',
      ['link:https://x.example/a', 'link:https://x.example/你好'],
    ],
    ['(at https://x.example/a) or “https://x.example/b”!', ['link:https://x.example/a', 'link:https://x.example/b']],
    [
      'https://x.example/+15551234567 and bob@x.example',
      ['link:https://x.example/+15551234567', 'email:bob@x.example'],
    ],
    ['#[a](channel:4) @ana', ['channel:#[a](channel:4)', 'mention:@ana']],
    [
      'ISS-20240105-001-a1b2c3 task #12 task#x XISS-20240105-001-a1b2c3',
      ['reference:ISS-20240105-001-a1b2c3', 'reference:task #12'],
    ],
    ['call +44 20 7946 095 now', ['phone:+44 20 7946 095']],
    ['(555) 123-4567 or 1-555-123-4567', ['phone:(555) 123-4567', 'phone:1-555-123-4567']],
    ['555-1234, 2555-123-4567, v1.555.123.4567', []],
    ['call at 3pm', ['datetime:3pm']],
    ['15:30 is 3', []],
    ['meet at 15:30', ['datetime:15:30']],
    ['15:30 UTC or Friday 15:30', ['datetime:15:30 UTC', 'datetime:Friday 15:30']],
    ['noon', []],
    ['tomorrow at noon, at midnight', ['datetime:tomorrow at noon', 'datetime:midnight']],
    ['we may 5 times', []],
    ['on May 5, 2025 or the 3rd of June', ['datetime:May 5, 2025', 'datetime:3rd of June']],
    ['Feb 30; Feb 29; 2024-13-01, 2024-12-01', ['datetime:Feb 29', 'datetime:2024-12-01']],
    ['next Tuesday', []],
    ['on 10. May\n12 chairs\n+44 20 7946 095\n12 desks', ['phone:+44 20 7946 095']],
  ])('in the text "%s", detects the items %j', (text, items) => {
    expect(found(text)).toEqual(items);
  });
});

describe('a time that is written in a text', () => {
  const at = (hour: number, minute = 0) => ({ hour, minute });
  // A start without "am" or "pm" takes the half of the day of the end, unless it would then be
  // later than the end: "3-5pm" starts at 15, but "11-1pm" at 11, as 23 is after 13.
  it.each([
    ['11-1pm', at(11), at(13)],
    ['3-5pm', at(15), at(17)],
    ['2-1pm', at(2), at(13)],
    ['9:15 to noon', at(9, 15), at(12)],
    ['midnight', at(0), null],
    ['12 a.m.', at(0), null],
  ])('reads the start time and the end time in "%s"', (text, start, end) => {
    expect(parseDetectedTime(text)).toMatchObject({ start, end, date: null });
  });

  it('reads a time with a date and a time zone', () => {
    expect(parseDetectedTime('Tuesday 3pm PST')).toEqual({
      date: { kind: 'weekday', weekday: 2, next: false },
      start: at(15),
      end: null,
      zone: 'PST',
      clear: true,
    });
    expect(parseDetectedTime('15:30 utc +5:30')).toMatchObject({ zone: 'UTC+5:30', clear: false });
    // Months count from 0, so "Sept" is 8. The full date replaces the weekday.
    expect(parseDetectedTime('next fri. 12 Sept 2025')?.date).toEqual({ kind: 'date', year: 2025, month: 8, day: 12 });
    expect(parseDetectedTime('tmrw')?.date).toEqual({ kind: 'relative', days: 1 });
  });

  // Covers values out of range, a third time, other words after the time, a zone without a time,
  // and bare numbers. 1 May 2024 was a Wednesday, so "Friday" contradicts it.
  it.each(['3', '25:00', '3:75pm', '13pm', '3pm 4pm 5pm', 'Friday 2024-05-01', 'at 3pm sharp', 'today PST', '1-2'])(
    'does not accept "%s" as a time',
    (text) => expect(parseDetectedTime(text)).toBeNull(),
  );
});

it('in Markdown, turns references such as "task #1" into links, and does not change existing links', () => {
  const text = (value: string) => ({ type: 'text', value });
  const link = { type: 'link', url: 'x', children: [text('task #1')] };
  const tree = { type: 'root', children: [{ type: 'paragraph', children: [text('do task #1 now'), link] }] };
  // The plugin returns nothing and changes `tree` itself, which is why the tree is checked
  // afterwards.
  detectedItemsPlugin()(tree);
  expect(tree.children[0]?.children).toEqual([
    text('do '),
    { type: 'link', url: 'detected:reference:task%20%231', children: [text('task #1')] },
    text(' now'),
    link,
  ]);
  expect(parseDetectedLink('detected:reference:task%20%231')).toEqual({ kind: 'reference', text: 'task #1' });
  expect(parseDetectedLink('detected:datetime:May\n5')?.text).toBe('May\n5');
  // A lone "%" is a malformed escape, for which `decodeURIComponent` throws. The result must be
  // null instead of an error.
  expect([parseDetectedLink('detected:phone:%'), parseDetectedLink('https://x')]).toEqual([null, null]);
});

it('returns the link for a phone number, a case or a task', () => {
  // The plus sign is kept only at the start, after trimming. All other characters except digits
  // are dropped.
  expect([phoneHref(' +1 (555) 12'), phoneHref('555-1')]).toEqual(['tel:+155512', 'tel:5551']);
  expect(['iss-1', 'Task #12', 'task 12'].map(referencePath)).toEqual(['/case/ISS-1', '/apps/tasks/my_tasks/12', null]);
});

/*
 * Checks the conversions of server values at their edges, where similar functions differ in what
 * they return for missing, empty or invalid input. `parseTime` is compared with `Date.parse`.
 */
import { expect, it } from 'vitest';
import { parseTime } from './parseTime';
import {
  flag,
  numberOrNull,
  openFlag,
  timeOrNull,
  toMillis,
  toNotifyLevel,
  toRestriction,
  toWholeNumber,
} from './valueRules';

// The list covers leap days, an offset, extra fraction digits and broken texts. For the broken
// ones both sides give NaN, which `toBe` treats as equal.
it.each([
  '2024-02-28T23:59:59.999Z',
  '2024-02-29T00:00:00.000Z',
  '2024-03-01T00:00:00Z',
  '2023-12-31T12:00:00.050Z',
  '1970-01-01T00:00:00.000Z',
  '2000-03-01T01:02:03.004Z',
  '2100-03-01T00:00:00.000Z',
  '2024-05-01T10:20:30.123+02:00',
  '2024-05-01T10:20:30.123456Z',
  '2024-05-01',
  '2024-13-01T00:00:00.000Z',
  '2024-05-01T10:61:00.000Z',
  '2x24-05-01T10:20:30.123Z',
  '2024-05-01T10:20:30.12xZ',
  'not a time at all, butZ',
  '',
])('returns the same time as Date.parse for "%s"', (text) => {
  expect(parseTime(text)).toBe(Date.parse(text));
});

// Converting `{ toString: 1 }` to a string would throw, so objects must be refused before parsing.
it.each([
  ['12abc', 12],
  [1.9, 1],
  [-3, -3],
  ['', 0],
  [null, 0],
  [undefined, 0],
  ['x', 0],
  [{ toString: 1 }, 0],
])('reads %j as the whole number %j', (value, expected) => {
  expect(toWholeNumber(value)).toBe(expected);
});

it('each conversion returns its own default for missing and for invalid values', () => {
  expect([flag('false'), flag(0), flag(''), flag(null)]).toEqual([true, false, false, false]);
  expect([openFlag(undefined), openFlag(null), openFlag(false)]).toEqual([true, true, false]);
  expect([toMillis(5), toMillis('soon'), toMillis(null)]).toEqual([5, 0, 0]);
  // Here 0 is a valid time and is kept, whereas `toMillis` also returns 0 for invalid text.
  expect([timeOrNull(0), timeOrNull('soon'), timeOrNull('')]).toEqual([0, null, null]);
  expect([numberOrNull('4.5'), numberOrNull(''), numberOrNull('4x'), numberOrNull([])]).toEqual([
    4.5,
    null,
    null,
    null,
  ]);
  expect([toNotifyLevel('mentions'), toNotifyLevel('some')]).toEqual(['mentions', null]);
  expect([toRestriction({ message: ' No. ' }), toRestriction({ code: 'x', message: ' ' })]).toEqual([
    { code: '', message: 'No.' },
    null,
  ]);
});

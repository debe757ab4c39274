/*
 * Runs all five rules on each sample failure and compares the names of those that apply. A sample
 * therefore also fails when a rule applies that shouldn't.
 */
import { expect, it } from 'vitest';
import { isAppClosed, isAppOff, isMissing, isMissingOrForbidden, isUnknownPath } from './isMissingOrForbidden';

/**
 * The names come in the order of this object, and `toEqual` compares the order too. The expected
 * lists must follow it.
 */
const ruled = (failure: unknown) =>
  Object.entries({ isMissingOrForbidden, isAppClosed, isAppOff, isMissing, isUnknownPath })
    .filter(([, rule]) => rule(failure))
    .map(([name]) => name);

// The disabled app has the status 422, which no rule looks for, so its two matches come from the
// error code.
it.each([
  ['no error', undefined, []],
  ['a lost connection', new Error('offline'), []],
  ['a busy server', { status: 429, error: { code: 'rate_limited' } }, []],
  ['a 403 without an error code', { status: 403 }, ['isMissingOrForbidden', 'isAppClosed']],
  ['an unknown path', { status: 404, error: 'UNKNOWN_ERROR' }, ['isMissingOrForbidden', 'isMissing', 'isUnknownPath']],
  ['a missing room', { status: 404, error: { code: 'room_not_found' } }, ['isMissingOrForbidden', 'isMissing']],
  ['a disabled app', { status: 422, error: { code: 'app_not_enabled' } }, ['isAppClosed', 'isAppOff']],
  [
    "a feature's own error",
    Object.assign(new Error('No'), { status: 400, code: 'forbidden' }),
    ['isMissingOrForbidden'],
  ],
])('recognises what an error means: %s', (_name, failure, rules) => {
  expect(ruled(failure)).toEqual(rules);
});

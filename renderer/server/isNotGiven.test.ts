/*
 * Checks which of the five rules apply to each sample failure, including overlaps: one failure can
 * satisfy up to three of them.
 */
import { expect, it } from 'vitest';
import { isAppClosed, isAppOff, isMissing, isNotGiven, isUnknownPath } from './isNotGiven';

/**
 * Returns the names of the matching rules, in the order of the object below.
 */
const ruled = (failure: unknown) =>
  Object.entries({ isNotGiven, isAppClosed, isAppOff, isMissing, isUnknownPath })
    .filter(([, rule]) => rule(failure))
    .map(([name]) => name);

// A bare 403 satisfies `isAppClosed` by its status, but not `isAppOff`, which needs a code. The
// last sample has the status 400 and matches through its own `code`.
it.each([
  ['nothing', undefined, []],
  ['a lost answer', new Error('offline'), []],
  ['a busy server', { status: 429, error: { code: 'rate_limited' } }, []],
  ['a refusal without a word', { status: 403 }, ['isNotGiven', 'isAppClosed']],
  ['a missing path', { status: 404, error: 'UNKNOWN_ERROR' }, ['isNotGiven', 'isMissing', 'isUnknownPath']],
  ['a missing room', { status: 404, error: { code: 'room_not_found' } }, ['isNotGiven', 'isMissing']],
  ['an app that is off', { status: 422, error: { code: 'app_not_enabled' } }, ['isAppClosed', 'isAppOff']],
  ["a feature's own error", Object.assign(new Error('No'), { status: 400, code: 'forbidden' }), ['isNotGiven']],
])('recognises what an error means: %s', (_name, failure, rules) => {
  expect(ruled(failure)).toEqual(rules);
});

/*
 * Checks the texts shown around a recording and a dictation, with the wording that the user reads,
 * so a changed translation can fail these tests too.
 */
import { expect, test } from 'vitest';
import { dictationElapsedLabel } from './dictationTexts';
import { callEndedReasonText, recordingTimeLeftLabel, secondCallText } from './recordingTexts';

const now = Date.parse('2026-01-05T10:00:00Z');

// The first end is 29.6 minutes away and rounds up to 30. The second passed 0.4 minutes ago, which
// rounds to zero and still counts as left.
test.each([
  ['2026-01-05T10:29:36Z', '30 min left'],
  ['2026-01-05T09:59:36Z', '0 min left'],
  ['2026-01-05T09:58:00Z', '2 min over'],
  ['soon', null],
  [null, null],
])('at 10:00, a meeting planned until %s has the label %s', (end, label) =>
  expect(recordingTimeLeftLabel(end, now)).toBe(label),
);

test('formats the messages about an ended call and a second call, and the length of a dictation', () => {
  expect(callEndedReasonText({ reason: 'silence', app: 'zoom' })).toBe('Nobody has spoken for 15 minutes.');
  expect(callEndedReasonText({ reason: 'app', app: 'other' })).toBe('The call seems to have ended.');
  expect(secondCallText({ title: 'Budget', app: 'zoom' })).toContain('Budget is starting');
  // A negative length is shown as zero, and fractions of a second are cut off, not rounded: 65.9
  // gives 1:05.
  expect([secondCallText(null), dictationElapsedLabel(-3.5), dictationElapsedLabel(65.9)]).toEqual([
    null,
    '0:00',
    '1:05',
  ]);
});

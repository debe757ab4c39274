/*
 * Checks the toast's title, subtitle and countdown with a fixed time and with words that are
 * English but for one text. The queries pass through readToastQuery first, so its defaults are
 * tested along with the texts.
 */
import { expect, test } from 'vitest';
import { countdownText, readToastQuery, toastSubtitle, toastTitle, toastWords } from './toastWords';

/**
 * The empty text must give way to the English "Meeting detected", while the German one must stay.
 */
const words = toastWords({ meetingDetected: '', dismiss: 'Schließen' });
/**
 * Meetings that began at 09:04 and 09:06 are 6 and 4 minutes old, on either side of the 5-minute
 * limit.
 */
const now = Date.parse('2026-01-05T09:10:00Z');
const read = (query: Record<string, string>) => readToastQuery(new URLSearchParams(query));

// The title "$&" is a replacement pattern in String.replace, so it must come out unchanged. "soon"
// is no date and counts as starting.
test.each([
  ['Weekly sync is under way', { meetingTitle: 'Weekly sync', meetingStartsAt: '2026-01-05T09:04:00Z' }, 'Zoom'],
  ['Weekly sync is starting', { meetingTitle: 'Weekly sync', meetingStartsAt: '2026-01-05T09:06:00Z' }, 'Zoom'],
  ['$& is starting', { meetingTitle: '$&', meetingStartsAt: 'soon' }, ''],
  ['Zoom call detected', {}, 'Zoom'],
  ['Meeting detected', {}, ''],
])('the toast about a meeting has the title "%s"', (title, query, app) => {
  expect(toastTitle(read(query), words, app, now)).toBe(title);
});

test.each([
  ['Take notes on this meeting?', {}],
  ['Notepad will capture this meeting', { mode: 'auto' }],
  ['A, B are already taking notes — take notes here too?', { mode: 'prompt', otherRecorder: 'A, B' }],
  ['A is already taking notes · Notepad will capture too', { mode: 'auto', otherRecorder: 'A' }],
])('the toast about a meeting has the subtitle "%s"', (subtitle, query) => {
  expect(toastSubtitle(read(query), words)).toBe(subtitle);
});

test('the toast counts down from the given time or 10 seconds, and says "1 second" at the end', () => {
  expect([15, 1].map((count) => countdownText(count, words))).toEqual([
    'Capture starts automatically in 15 seconds · Close this to cancel',
    'Capture starts automatically in 1 second · Close this to cancel',
  ]);
  expect([read({}).lifeMs, read({ autoCloseMs: '15000' }).lifeMs, words.dismiss]).toEqual([
    10_000,
    15_000,
    'Schließen',
  ]);
});

// @vitest-environment jsdom
import { MINUTE_MS } from '../../../../common/durations';
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../../auth/authSlice';
import { KV } from '../../../foundation/KV';
import { endSession } from '../../../foundation/session/sessionLife';
import { store } from '../../../foundation/store/store';
import * as links from '../../../links/openLink';
import * as notifications from '../../../notifications/showWebNotification';
import { announce } from '../../../realtime/featureHooks';
import { transactions } from '../../../server/transactions';
import { captureContextSet } from '../../aiNotepadSlice';
import { selectRecording } from '../../notepadSelectors';
import { startRecordingNote } from '../../recording/recordingNote';
import type { UpcomingMeeting } from '../../records/UpcomingMeeting';
import { fakeMeetingHost } from '../../testing/fakeMeetingHost';
import { pickContextMeeting, resolveCaptureContext } from './captureContext';
import { takeNotesForMeeting } from './takeNotesForMeeting';
import { startUpcomingPolling, stopUpcomingPolling } from './upcomingPolling';
import { isGroupMeeting, pollIntervalSeconds, promptTimeText } from './upcomingRules';

/**
 * The real store is shared by the tests below, so what one test puts into it is still there for
 * the next until `beforeEach` resets it.
 */
const { dispatch, getState } = store;
const NOW = Date.parse('2026-01-05T09:00:00Z');

/**
 * `host` and `response` are read when they are needed, not when the mocks are set up. A test can
 * therefore assign a new `response` between two polls, and the next request returns it.
 */
let host: ReturnType<typeof fakeMeetingHost>;
let response: object | undefined;
const shown = vi.fn();
/**
 * Titles of the meeting contexts sent to the host, in order. A context that was cleared with null
 * appears as undefined.
 */
const contexts = () =>
  host.saidOf('zozuri:setMeetingContext').map(([context]) => (context as { title: string } | null)?.title);

/**
 * Times are relative to the faked clock at the moment of the call, so a meeting built after the
 * clock has advanced is counted from the later time. Each meeting lasts 30 minutes, and three
 * attendees make it pass `isGroupMeeting` unless `fields` overrides the count.
 */
const meetingIn = (minutes: number, fields: Partial<UpcomingMeeting> = {}): UpcomingMeeting => ({
  calendar_event_id: `in ${minutes}`,
  title: `In ${minutes}`,
  starts_at: new Date(Date.now() + minutes * MINUTE_MS).toISOString(),
  ends_at: new Date(Date.now() + (minutes + 30) * MINUTE_MS).toISOString(),
  starts_in_seconds: minutes * 60,
  attendee_count: 3,
  ...fields,
});

// Polling, start timers and announced meetings live in module variables that outlast a test.
// `endSession` runs the `atSessionEnd` handlers that clear them; otherwise a meeting with the same
// event ID and start time would count as already announced.
beforeEach(() => {
  vi.restoreAllMocks();
  vi.useFakeTimers({ now: NOW });
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true, domain: 'acme' }));
  host = fakeMeetingHost();
  shown.mockReset();
  vi.spyOn(notifications, 'showWebNotification').mockImplementation(shown);
  vi.spyOn(transactions, 'getRequest').mockImplementation(async () => response);
});
afterEach(() => {
  endSession();
  KV.api = undefined;
  vi.useRealTimers();
});

test('offers to take notes shortly before a meeting and when it begins, and names the recording after the meeting', async () => {
  // Only the first meeting is due: the second lies beyond the lead of 5 minutes, and the third has
  // a single attendee, given as a string.
  response = {
    meetings: [meetingIn(4), meetingIn(60), meetingIn(3, { attendee_count: '1' })],
    meta: { lead_minutes: 5 },
  };
  // The second start must do nothing, because polling is already on. Otherwise, events would be
  // listened for twice.
  dispatch(startUpcomingPolling());
  dispatch(startUpcomingPolling());
  await vi.advanceTimersByTimeAsync(0);
  expect(shown.mock.calls.map(([title, body, , , ms]) => [title, body, ms])).toEqual([
    ['In 4', 'Starts in 4 minutes — take notes with Notepad?', 540_000],
  ]);
  // The meeting begins now and has 30 minutes left. That is more than the least quiet time of 15
  // minutes, so detection is suppressed until its end.
  await vi.advanceTimersByTimeAsync(4 * MINUTE_MS);
  expect(shown).toHaveBeenCalledTimes(1);
  expect(host.saidOf('promptForMeeting')).toEqual([[{ suppressDetectionMs: 30 * MINUTE_MS }]]);

  // The fourth argument of the notification is its click handler. After the click, the chosen
  // meeting takes precedence over the running one that is passed to `resolveCaptureContext`.
  shown.mock.calls[0]?.[3]();
  expect(host.saidOf('startCapture')).toHaveLength(1);
  expect(resolveCaptureContext([meetingIn(-10, { in_progress: true })])).toMatchObject({ title: 'In 4' });
  // Polls keep returning the same meeting, but its event ID and start time are remembered, so it
  // isn't announced twice.
  await vi.advanceTimersByTimeAsync(10 * MINUTE_MS);
  expect(host.saidOf('promptForMeeting')).toHaveLength(1);
});

test('does not offer to take notes while notifications are paused, but offers the next meeting when the pause ends', async () => {
  // User 7 is the one signed in by `beforeEach`, so this pauses the user's own notifications.
  const pause = (isDnd: boolean) => dispatch({ type: 'PEOPLE_ADD_PEOPLE', user: { id: 7, isDnd } });
  pause(true);
  // With 1800 seconds until the next poll, nothing but the `pauseEnded` event can reload the
  // calendar during this test.
  response = { meetings: [meetingIn(2), meetingIn(6)], meta: { next_poll_in_seconds: 1800 } };
  dispatch(startUpcomingPolling());
  await vi.advanceTimersByTimeAsync(2 * MINUTE_MS + 1000);
  expect([shown.mock.calls.length, host.saidOf('promptForMeeting')]).toEqual([0, []]);
  pause(false);
  response = { meetings: [meetingIn(3)] };
  dispatch(announce('pauseEnded'));
  await vi.advanceTimersByTimeAsync(0);
  expect(shown.mock.calls.map(([title]) => title)).toEqual(['In 3']);
});

test('warns about a meeting that begins while a different meeting is being recorded', async () => {
  response = { meetings: [meetingIn(1), meetingIn(2)] };
  dispatch(startUpcomingPolling());
  await vi.advanceTimersByTimeAsync(0);
  // The recording belongs to the first meeting. `onStart` compares event IDs, so that meeting
  // begins without a warning, and the second one causes it.
  dispatch(captureContextSet({ title: 'In 1', calendarEventId: 'in 1' }));
  dispatch(startRecordingNote());
  await vi.advanceTimersByTimeAsync(MINUTE_MS + 1000);
  expect(selectRecording(getState()).secondCall).toBeNull();
  await vi.advanceTimersByTimeAsync(MINUTE_MS);
  expect(selectRecording(getState()).secondCall).toEqual({ app: null, title: 'In 2' });
  expect(host.saidOf('promptForMeeting')).toEqual([]);
});

test('loads the calendar again after a failed request and when the computer wakes, until polling is stopped', async () => {
  const read = vi.mocked(transactions.getRequest);
  response = { meetings: [meetingIn(1)], meta: { next_poll_in_seconds: 300 } };
  dispatch(startUpcomingPolling());
  await vi.advanceTimersByTimeAsync(0);
  // An empty answer clears the host's context but leaves the loaded meetings in the store. As the
  // calendar was loaded once before, the next attempt follows after one minute instead of the 300
  // seconds suggested earlier.
  response = undefined;
  await vi.advanceTimersByTimeAsync(5 * MINUTE_MS);
  expect([read.mock.calls.length, contexts()]).toEqual([2, ['In 1', undefined]]);
  expect(getState().aiNotepad.upcoming.meetings).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(MINUTE_MS);
  expect(read).toHaveBeenCalledTimes(3);
  // Only the end of sleep triggers a request, and it does so at once, without waiting for the
  // timer.
  host.tell('suspendsystem', true);
  host.tell('suspendsystem', false);
  expect(read).toHaveBeenCalledTimes(4);
  // The fourth request is still pending here. Its answer must not start a new timer, which
  // `isWanted` prevents once `stopListening` has changed.
  dispatch(stopUpcomingPolling());
  await vi.advanceTimersByTimeAsync(60 * MINUTE_MS);
  expect([read.mock.calls.length, host.isHeard('suspendsystem')]).toEqual([4, 0]);
});

test('does not offer to take notes of a meeting that began while the computer was asleep', async () => {
  response = { meetings: [meetingIn(10)] };
  dispatch(startUpcomingPolling());
  await vi.advanceTimersByTimeAsync(0);
  // Moves the clock without running the timers in between, as happens during sleep.
  vi.setSystemTime(NOW + 60 * MINUTE_MS);
  response = { meetings: [] };
  await vi.advanceTimersByTimeAsync(10 * MINUTE_MS);
  expect(host.saidOf('promptForMeeting')).toEqual([]);
});

test('opens a call link only if it is a web address', async () => {
  const open = vi.spyOn(links, 'openLinkExternally').mockReturnValue();
  // The scheme is matched regardless of case. The file address is not opened, yet notes are taken
  // for both meetings.
  for (const join_url of ['HTTPS://call.example/1', 'file:///etc/passwd'])
    await dispatch(takeNotesForMeeting(meetingIn(1, { join_url }), { openCallLink: true }));
  expect(open.mock.calls.map(([url]) => url)).toEqual(['HTTPS://call.example/1']);
  expect(host.saidOf('startCapture')).toHaveLength(2);
  // A meeting with a blank title gives no context, so no capture begins.
  await dispatch(takeNotesForMeeting(meetingIn(1, { title: ' ' })));
  expect(host.saidOf('startCapture')).toHaveLength(2);
});

// A meeting two minutes ahead is close enough, three minutes is not. A running meeting wins over
// one about to begin, and one that began 40 minutes ago ended 10 minutes ago.
test.each([
  [[3], undefined],
  [[2], 'In 2'],
  [[1, -5], 'In -5'],
  [[-40], undefined],
])('when meetings begin in %j minutes, a recording that begins now belongs to %s', (starts, title) => {
  const meetings = starts.map((minutes) => meetingIn(minutes));
  expect(pickContextMeeting(meetings, Date.now())?.title).toBe(title);
});

test('limits how often the calendar is loaded, recognises meetings of several people and says when they begin', () => {
  // While disabled, the hint of 60 is ignored. Without a hint the interval is 60 seconds, and
  // hints of 5 and 9999 are limited to 30 and 1800.
  expect(
    [
      [false, 60],
      [true, null],
      [true, 5],
      [true, 9999],
    ].map(([on, hint]) => pollIntervalSeconds(Boolean(on), Number(hint) || null)),
  ).toEqual([1800, 60, 30, 1800]);
  // An unknown number of attendees counts as a group. Blank names are dropped, so Ann is alone in
  // the third case.
  expect(
    [{}, { attendee_count: '1' }, { attendees: [{ name: 'Ann' }, { name: ' ' }] }, { attendee_count: 2 }].map(
      isGroupMeeting,
    ),
  ).toEqual([true, false, false, true]);
  // 20 seconds round to 0 minutes, which is raised to 1.
  expect([promptTimeText(false, 0), promptTimeText(false, 20)]).toEqual([
    'Happening now — take notes with Notepad?',
    'Starts in 1 minute — take notes with Notepad?',
  ]);
});

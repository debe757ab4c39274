/*
 * Feeds made-up agent updates to a manager on fake time and checks which events come out when a
 * call ends. Each test puts a manager in `started`, passes updates through the gate with `see`,
 * and compares the events that have piled up since they were last taken. An end is found either by
 * comparing successive updates or by `checkWallClockCallEnd`, which the tests call by hand after
 * moving the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AgentManagerOptions } from '../managerContext';
import { startTestManager } from '../testManager';

let started: ReturnType<typeof startTestManager>;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  started.manager.stop();
  vi.useRealTimers();
});

/** Starts a capture, simulates these updates from the agent, and returns the resulting events. */
function capture(updates: object[], options: AgentManagerOptions & { platform?: NodeJS.Platform } = {}) {
  started = startTestManager({ callEndAction: 'ask', ...options });
  started.beginCapture();
  started.takeHappened();
  return see(...updates);
}
const see = (...updates: object[]) => {
  for (const update of updates) started.context.gate.handleAgentUpdate(update);
  return started.takeHappened();
};

const chrome = { state: 'inCall', confidence: 80, matchedApp: 'chrome' };
/**
 * Confidence 50 is not below the limit of 40, so after `chrome` only the change of state starts
 * the count. By the third update no single sign is set any more, and the reported detail is the
 * default, "confidence dropped".
 */
const gone = { state: 'inactive', confidence: 50 };
const zoom = { state: 'inCall', confidence: 90, matchedApp: 'Zoom', signals: { dedicatedInCall: true } };
const ice = (browserICEListeners: number) => ({
  ...chrome,
  diagnostics: { browserICEListeners, webrtcActive: true, webrtcConfirmed: true },
});

test.each([
  [
    'a call ends at once when its own app reports the end',
    [zoom, { ...zoom, signals: {} }],
    ['ended? zoom: dedicatedInCall dropped'],
  ],
  ['a call in a browser continues if it is missing in only two updates', [chrome, gone, gone], []],
  [
    'a call in a browser ends when it is missing in three updates in a row',
    [chrome, gone, gone, gone],
    ['ended? chrome: confidence dropped'],
  ],
  [
    'a call in a browser continues if an update shows it again after two without it',
    [chrome, gone, gone, chrome, gone, gone],
    [],
  ],
  [
    'a call in an unknown app doesn’t end because of a single update',
    [
      { ...zoom, matchedApp: 'meet' },
      { ...zoom, matchedApp: 'meet', signals: {} },
    ],
    [],
  ],
])('how the end of a call is detected: %s', (_name, updates, expected) => {
  expect(capture(updates)).toEqual(expected);
});

test('the end of a call is reported only once per capture, unless the app is told to watch for it again', () => {
  expect(capture([zoom, { ...zoom, signals: {} }, zoom, { ...zoom, signals: {} }])).toHaveLength(1);
  // Events of `beginCapture` are not taken here, so the next `see` returns them together with
  // those of its own updates.
  started.beginCapture();
  expect(see(zoom, { ...zoom, signals: {} })).toHaveLength(2);
});

test('when the user keeps recording after a call, the app does not suggest to stop again until the next call ends', () => {
  const over = { ...zoom, signals: {} };
  const idle = { state: 'inactive', confidence: 0 };
  expect(capture([zoom, over, idle])).toHaveLength(1);
  started.manager.watchNextCall();
  // 100 seconds exceed both limits of the clock check, 30 and 90. Nothing is reported because no
  // call has been seen since `watchNextCall`.
  vi.advanceTimersByTime(100_000);
  started.context.callEnd.checkWallClockCallEnd();
  expect(see(idle, idle, idle, idle, idle)).toEqual([]);
  expect(see(zoom, over)).toHaveLength(1);
});

test('a call counts as ended after 30 seconds without a sign of it, or after 90 seconds if there was never a clear sign', () => {
  const ended = (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000);
    started.context.callEnd.checkWallClockCallEnd();
    return started.takeHappened().length;
  };
  const seenOnce = { state: 'inCall', confidence: 60, matchedApp: 'meet' };
  capture([seenOnce]);
  // The seconds add up: 89 + 1 reaches the limit of 90. The last 90 bring nothing because the end
  // was already handled.
  expect([ended(89), ended(1), ended(90)]).toEqual([0, 1, 0]);
  capture([{ ...zoom, matchedApp: 'meet' }]);
  expect(ended(100)).toBe(0);
  // Evidence is timed only when an update brings it, so the call is shown again to restart the
  // count after those 100 seconds.
  see({ ...zoom, matchedApp: 'meet' }, { matchedApp: 'meet' });
  expect([ended(29), ended(1)]).toEqual([0, 1]);
});

test.each([
  ['because of a calendar event', []],
  ['after a call', [chrome, chrome, gone]],
])(
  'when a meeting in a room is recorded without a call, the app does not suggest to stop (started %s)',
  (_name, before) => {
    started = startTestManager({ callEndAction: 'ask' });
    const { manager, context } = started;
    manager.setLoggedIn(true);
    see(...before);
    expect(manager.promptForMeeting()).toBe(true);
    context.capture.startCapture();
    // Twelve updates and 100 seconds exceed the limits of ten updates and 90 seconds that apply
    // without evidence.
    const idle = Array.from({ length: 12 }, () => ({ state: 'inactive', confidence: 0 }));
    vi.advanceTimersByTime(100_000);
    context.callEnd.checkWallClockCallEnd();
    expect(see(...idle).filter((each) => each.startsWith('ended'))).toEqual([]);
  },
);

test('the app suggests to end a capture only after the other participants have been silent for ten seconds', () => {
  capture([chrome]);
  const { callEnd } = started.context;
  callEnd.hearOthers();
  // Sets the system clock back an hour. The ten seconds are measured with `monotonicTime`, so this
  // must not delay the suggestion.
  vi.setSystemTime(Date.now() - 3_600_000);
  expect(see(gone, gone, gone, gone)).toEqual([]);
  vi.advanceTimersByTime(10_000);
  expect(see(gone)).toHaveLength(1);
  callEnd.hearOthers();
  callEnd.watchAgain();
  expect(see(gone, gone)).toEqual([]);
  vi.advanceTimersByTime(10_000);
  expect([see(gone).length, see(gone).length]).toEqual([1, 0]);
});

test("on Windows, a browser's call ends when the browser closes most of its connections", () => {
  const detail = 'browser ICE listeners dropped (Windows Meet call-end): current=3 peak=10';
  // 40% of the peak of 10 is 4, so 3 is low. It takes two low updates in a row, although the state
  // stays `inCall`.
  expect(capture([ice(10), ice(3)], { platform: 'win32' })).toEqual([]);
  expect(see(ice(3))).toEqual([`ended? chrome: ${detail}`]);
  expect(capture([ice(10), ice(3), ice(3)])).toEqual([]);
});

test('an option decides whether a capture stops when its call ends', () => {
  const stopped = ['stopped: call-end:dedicatedInCall dropped', 'raised'];
  expect(capture([zoom, { ...zoom, signals: {} }], { callEndAction: 'stop' })).toEqual(stopped);
  // Here `callEndAction` is still `ask`, but the switch is checked first, so there is no
  // suggestion either.
  expect(capture([zoom, { ...zoom, signals: {} }], { autoStopEnabled: false })).toEqual([]);
});

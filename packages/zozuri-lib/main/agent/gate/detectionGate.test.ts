/*
 * Feeds made-up agent updates to a test manager and checks which toasts and captures result.
 * `started` holds the manager of the current test, and `takeHappened` returns the events since its
 * last call, so each expectation covers only the steps before it. Time is faked, because the grace
 * period, the cooldowns and the life of a toast depend on the clock. Most tests first call
 * `idleThenReady`, without which the gate would still be suppressed.
 */
import { existsSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { app, ipcMain } from 'electron';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { zozuriChannels } from '../../../../../common/zozuri/zozuriChannels';
import { createCaptureControl } from '../capture/createCaptureControl';
import { startTestManager } from '../testManager';

/**
 * Read through a callback, so a test can change the mode while a toast is open.
 */
let mode: string;
let started: ReturnType<typeof startTestManager>;

beforeEach(() => {
  // Must come before `start`, so that the gate takes its times and timers from the fake clock.
  vi.useFakeTimers();
  mode = 'prompt';
  start();
});
afterEach(() => {
  started.manager.stop();
  vi.useRealTimers();
});

function start(platform: NodeJS.Platform = 'linux') {
  started = startTestManager({ platform, getAutoCaptureMode: () => mode });
  started.manager.setLoggedIn(true);
  // Begins the grace period as a real start of the agent would.
  started.context.gate.agentStarts();
}

/**
 * From 60 on, the state is a call, below that it is inactive. Values from 41 to 59 still have an
 * active microphone. The returned events are used up, so a call of `see` without an expectation
 * also discards earlier toasts.
 */
const see = (...confidences: number[]) => {
  for (const confidence of confidences) {
    const state = confidence >= 60 ? 'inCall' : 'inactive';
    started.context.gate.handleAgentUpdate({ state, confidence, signals: { micActive: confidence > 40 } });
  }
  return started.takeHappened();
};
/**
 * The two inactive updates establish the baseline, and 16 s outlast the startup grace of 15 s.
 */
const idleThenReady = () => {
  see(0, 0);
  vi.advanceTimersByTime(16_000);
};
const dismiss = () => ipcMain.emit(zozuriChannels.toastDismissed, {});

test('if a call is already running when the agent program starts, the app offers to record the call after a short delay', () => {
  // The dedicated signal is evidence enough for the baseline, so one update is sufficient. No
  // second one follows: the toast comes from the timer at 15,250 ms.
  const call = { state: 'inCall', confidence: 90, matchedApp: 'Zoom', signals: { dedicatedInCall: true } };
  started.context.gate.handleAgentUpdate(call);
  vi.advanceTimersByTime(15_000);
  expect(started.takeHappened()).toEqual([]);
  vi.advanceTimersByTime(250);
  expect(started.takeHappened()).toEqual(['toast']);
});

test('for each detected call, the app offers only once to record it', () => {
  vi.advanceTimersByTime(16_000);
  // No two inactive updates follow each other here, so there is no baseline yet. The next line
  // brings it, but 69 is just too low to open the gate.
  expect(see(0, 90, 0, 90)).toEqual([]);
  expect(see(0, 0, 69)).toEqual([]);
  expect(see(70, 90, 41, 90)).toEqual(['toast']);
  // The 41 restarts the count, so neither group of three low updates ends the call. On the next
  // line, four in a row do.
  expect(see(40, 40, 40, 41, 40, 40, 40, 90)).toEqual([]);
  expect(see(40, 40, 40, 40, 90)).toEqual(['toast']);
});

test('when the user dismisses the toast for a call, the app does not ask about this call again', () => {
  idleThenReady();
  expect(see(75)).toEqual(['toast']);
  dismiss();
  // The 60 s outlast the cooldown of 45 s after a dismissal. From then on, the lack of a drop in
  // confidence is what blocks the toast.
  for (let second = 0; second < 60; second++) {
    vi.advanceTimersByTime(1000);
    expect(see(75)).toEqual([]);
  }
  // A single update below high is enough to make way for the next call, although 59 doesn't count
  // as low.
  expect(see(59, 75)).toEqual(['toast']);
});

test.each([
  { at: 'auto', later: 'auto', after: 15_000, confidence: 75, result: ['capture'] },
  { at: 'auto', later: 'prompt', after: 15_000, confidence: 75, result: [] },
  { at: 'auto', later: 'auto', after: 15_000, confidence: 30, result: [] },
  { at: 'prompt', later: 'prompt', after: 600_000, confidence: 75, result: [] },
])(
  'an ignored toast starts a capture only in mode "auto" and while the call is still running (mode $at, then $later, confidence $confidence)',
  ({ at, later, after, confidence, result }) => {
    idleThenReady();
    mode = at;
    expect(see(75)).toEqual(['toast']);
    mode = later;
    see(confidence);
    // The toast must stay open until the last millisecond. Even at confidence 30, the one update
    // above can't close it, because that takes four.
    vi.advanceTimersByTime(after - 1);
    expect(started.context.toast.isOpen()).toBe(true);
    vi.advanceTimersByTime(1);
    expect(started.takeHappened()).toEqual(result);
    expect(started.context.toast.isOpen()).toBe(false);
  },
);

test('no recording starts when the user dismisses the toast, or in mode "off"', () => {
  idleThenReady();
  mode = 'auto';
  see(75);
  dismiss();
  vi.advanceTimersByTime(20_000);
  expect(started.takeHappened()).toEqual([]);
  mode = 'off';
  // With the 20 s above, the cooldown after the dismissal is over, and the 50 clears `awaitDrop`.
  // So the mode "off" is what prevents the toast and sets `awaitDrop` again.
  vi.advanceTimersByTime(45_000);
  expect(see(50, 75)).toEqual([]);
  expect(started.context.gate.state.awaitDrop).toBe(true);
});

test('when the call of a scheduled meeting begins, the user is not asked again whether to record it', () => {
  idleThenReady();
  expect(started.manager.promptForMeeting({ suppressDetectionMs: 1e12 })).toBe(true);
  // An ordinary toast would close at the fourth low update, but one for a scheduled meeting is
  // kept for 10 minutes.
  see(0, 0, 0, 0, 0);
  expect(started.context.toast.isOpen()).toBe(true);
  expect(see(90)).toEqual([]);
  ipcMain.emit(zozuriChannels.toastClicked, {});
  expect(started.takeHappened()).toEqual(['capture']);
  expect(started.manager.promptForMeeting()).toBe(false);
  started.manager.setLoggedIn(false);
  expect(started.takeHappened()).toEqual(['stopped: logout']);
  expect(started.manager.promptForMeeting()).toBe(false);
});

test.each([
  ['is also recorded if the user joins it late', false, ['capture']],
  ['is not recorded if the user has dismissed its toast', true, []],
])('in mode "auto", a scheduled meeting %s', (_title, isDismissed, expected) => {
  idleThenReady();
  mode = 'auto';
  started.manager.promptForMeeting();
  if (isDismissed) dismiss();
  // The first toast ends after 15 s without a call. If it was ignored, this also ends the
  // suppression for the meeting, so the 90 opens a second toast, which starts the capture 15 s
  // later. After a dismissal, the suppression stays and no second toast opens.
  vi.advanceTimersByTime(60_000);
  see(90);
  vi.advanceTimersByTime(15_000);
  expect(started.takeHappened()).toEqual(expected);
});

test('when the user joins a scheduled meeting early and dismisses the toast, it does not appear again when the meeting begins', () => {
  idleThenReady();
  expect(see(90)).toEqual(['toast']);
  dismiss();
  expect([started.manager.promptForMeeting(), see(90)]).toEqual([false, []]);
  // This call must be a different one, for example a voice chat that stays open all day.
  vi.advanceTimersByTime(900_000);
  expect(started.manager.promptForMeeting()).toBe(true);
  // The user has only ignored this toast, so the next scheduled meeting is offered again.
  vi.advanceTimersByTime(600_000);
  expect(started.manager.promptForMeeting()).toBe(true);
});

const idle = { state: 'inactive', confidence: 0 };
const lobby = { state: 'possibleCall', confidence: 50, matchedApp: 'chrome' };
const chrome = { state: 'inCall', confidence: 90, matchedApp: 'chrome' };
const zoom = { ...chrome, matchedApp: 'zoom', signals: { dedicatedInCall: true } };
/**
 * Still looks like a call in the same app, but without the dedicated signal. That can seem like an
 * end although the user is still in the call.
 */
const unclear = { ...zoom, signals: {} };

test.each([
  [
    'the next call, which begins while the user is asked whether the last one is over',
    [zoom, idle, zoom, 'stop', zoom],
    1,
  ],
  [
    'the next call, which begins right after the user has left the last one',
    [idle, idle, chrome, idle, 'stop', lobby, chrome],
    1,
  ],
  [
    'the next call, which begins in another app at the moment when the last one ends',
    [zoom, chrome, 'stop', chrome],
    1,
  ],
  ['the same call again if the user has not decided to stop the recording', [zoom, 'stop unasked', zoom], 1],
  ['not the same call again', [zoom, 'stop', zoom, zoom], 0],
  ['not the same call again if it only seemed to have ended', [zoom, unclear, unclear, 'stop', unclear], 0],
])('when a recording is stopped, the app offers to record %s', (_title, steps, toasts) => {
  // Replaces the manager from `beforeEach`, because these cases need the real capture control and
  // a question at the end of a call.
  started.manager.stop();
  started = startTestManager({ panelEnabled: false, callEndAction: 'ask', createCapture: createCaptureControl });
  started.manager.setLoggedIn(true);
  started.manager.promptForMeeting();
  started.manager.startCapture();
  started.takeHappened();
  for (const step of steps) {
    // Both strings stop the recording. Only "stop unasked" then resets the gate, so that the same
    // call can be offered again.
    if (typeof step === 'string') void started.manager.finishCapture();
    else started.context.gate.handleAgentUpdate(step);
    if (step === 'stop unasked') started.manager.offerCallAgain();
  }
  expect(started.takeHappened().filter((each) => each === 'toast')).toHaveLength(toasts);
  if (toasts > 0) return;
  // The calendar event of this call may begin only now. A call that was just recorded isn't offered again.
  expect(started.manager.promptForMeeting()).toBe(false);
  // After a longer recording, this is the next meeting, for which the user has stayed in the same call.
  started.manager.startCapture();
  vi.advanceTimersByTime(900_000);
  void started.manager.finishCapture();
  expect(started.manager.promptForMeeting()).toBe(true);
});

test('no toast offers to record a call shortly after the computer wakes up, or after the first launch on Windows', () => {
  idleThenReady();
  started.manager.handleSystemResume();
  vi.advanceTimersByTime(10_000);
  // Starts the 15 s again. The update 14 s later is still suppressed, although 24 s have passed
  // since the first wake-up.
  started.manager.handleSystemResume();
  vi.advanceTimersByTime(14_000);
  expect(see(90)).toEqual([]);
  vi.advanceTimersByTime(1000);
  expect(see(90)).toEqual(['toast']);

  const folder = mkdtempSync(join(tmpdir(), 'first-launch-'));
  vi.spyOn(app, 'getPath').mockReturnValue(folder);
  // The folder is empty in the first round, so the cooldown of the first launch is still running
  // after 16 s. The second round finds the marker file and gets its toast. The mock must be in
  // place before `start`, because the gate checks for a first launch when it is created.
  for (const expected of [[], ['toast']]) {
    started.manager.stop();
    start('win32');
    idleThenReady();
    expect(see(90)).toEqual(expected);
    expect(existsSync(join(folder, '.zozuri-win-first-run'))).toBe(true);
  }
});

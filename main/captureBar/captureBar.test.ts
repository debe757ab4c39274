/*
 * Runs the capture bar together with a real meeting capture on the fake Electron. `start` wires
 * the two: what the capture pushes reaches the bar through `observers`, and the bar answers with
 * messages to its own window, which `view` and `results` read back. Tests act as the user through
 * `focusMain` and `fromBar`, and as the recording through `capture`. Time is faked, so pauses,
 * countdowns and timeouts pass only when a test advances the clock.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { captureBarChannels as channels } from '../../common/captureBarChannels';
import { zozuriChannels } from '../../common/zozuri/zozuriChannels';
import type { CaptureBarView } from '../../common/zozuri/zozuriRecords';
import { claimRecordingTransport, releaseRecordingTransport } from '../screencapture/recording/recordingTransport';
import { makeRoomForControls } from '../screencapture/windows/cornerWindows';
import { setSignedInUser } from '../signedInUserKey';
import { hostFolder } from '../startup/hostPaths';
import { hostState } from '../startup/hostState';
import { app, BrowserWindow, ipcMain, nativeTheme, resetFakeElectron, screen } from '../testing/fakeElectron';
import { fromPage } from '../testing/fromPage';
import { temporaryFolder } from '../testing/temporaryFolder';
import { createMeetingCapture, type MeetingCapture } from '../zozuri/createMeetingCapture';
import { placeCaptureBar, saveCaptureBarPosition } from './captureBarPlacement';
import { captureBarView, cleanCaptureBarLine } from './captureBarView';
import { CaptureBarManager } from './captureBarWindow';

vi.mock('electron', () => import('../testing/fakeElectron'));

let main: BrowserWindow;
let capture: MeetingCapture;
let bar: CaptureBarManager;
let stateFile: string;
const retryTranscription = vi.fn(async () => ({ ok: false }));
const control = vi.fn();

/**
 * Builds everything anew except `stateFile`, so a second call within a test acts like a restart of
 * the app that finds the saved position.
 */
function start(): void {
  // Otherwise the bar of an earlier start would still answer messages and react to changes of the
  // theme.
  for (const source of [ipcMain, nativeTheme]) source.removeAllListeners();
  resetFakeElectron();
  main = new BrowserWindow();
  main.show();
  hostState.mainWindow = main as never;
  const observers: Array<(channel: string, payload: unknown) => void> = [];
  capture = createMeetingCapture({
    send: (...push) => {
      for (const observer of observers) observer(...push);
    },
    getMainWindow: () => main as never,
    silenceIsDelivered: false,
    finish: () => {},
  });
  bar = new CaptureBarManager({
    getMainWindow: () => main as never,
    showMainWindow: () => {},
    // Texts appear as their keys. Only countdown texts get a placeholder, so that a test can see
    // the time filled in.
    translate: (key) => (key.endsWith('_countdown') ? `${key} {{time}}` : key),
    language: () => 'en-US',
    stateFile,
    getSurface: capture.getSurface,
    onSurfaceChange: capture.onSurfaceChange,
    getState: capture.getState,
    observeCapture(listener) {
      observers.push(listener);
      return () => {};
    },
    control,
    focusNote: () => {},
    retryTranscription,
    openFix: () => {},
    getTheme: () => null,
    onThemeChange: () => () => {},
    copyText: () => {},
  });
  bar.install();
}

beforeEach(() => {
  vi.useFakeTimers();
  // The folder `state` does not exist yet, so saving a position has to create it.
  stateFile = join(temporaryFolder(), 'state', 'capture-bar.json');
  start();
  // Vitest runs the returned function after each test.
  return () => vi.useRealTimers();
});

/**
 * Searched anew on each call, because the bar replaces its window after a crash or a change of
 * user. Before the first recording there is none, despite the cast.
 */
const barWindow = () => BrowserWindow.all.find((win) => bar.owns(win as never)) as BrowserWindow;
const isShowing = () => barWindow()?.isVisible() === true;
const view = () =>
  barWindow().webContents.sent.findLast(([channel]) => channel === channels.view)?.[1] as CaptureBarView;
const results = () => barWindow().webContents.sent.filter(([channel]) => channel === channels.lineResult);
const linesToNote = () =>
  main.webContents.sent
    .filter(([channel]) => channel === zozuriChannels.captureAddLine)
    .map(([, line]) => line as { id: string; text: string });

/**
 * The message always claims the address of the bar's page. With another `win`, only the sending
 * window is wrong, which is what the test of foreign commands needs.
 */
async function fromBar(channel: string, value: unknown, win = barWindow()): Promise<void> {
  const senderFrame = { url: `file://${join(hostFolder, 'capture-bar/index.html')}`, parent: null };
  ipcMain.emit(channel, { sender: win.webContents, senderFrame }, value);
  await Promise.resolve();
}

function focusMain(on: boolean): void {
  main.focused = on;
  main.emit(on ? 'focus' : 'blur');
}

/**
 * `startedAgoMs` puts the start into the past, so a long recording needs no long advance of the
 * clock. The load event is emitted by hand for the new window.
 */
function record(startedAgoMs = 0): void {
  capture.started({ startedAt: Date.now() - startedAgoMs });
  barWindow().webContents.emit('did-finish-load');
}

test('each time the user leaves the main window, the capture bar appears, even if they have closed it before', () => {
  focusMain(true);
  record();
  expect(isShowing()).toBe(false);
  focusMain(false);
  expect(isShowing()).toBe(true);
  barWindow().close();
  // A change in the recording alone must not bring back a bar that the user has closed. Leaving
  // the main window does.
  capture.paused();
  expect(isShowing()).toBe(false);
  focusMain(true);
  focusMain(false);
  barWindow().webContents.emit('did-finish-load');
  expect(isShowing()).toBe(true);
  expect(view().isOver).toBe(false);
  capture.requestFinish();
  expect([isShowing(), view().isOver]).toEqual([false, true]);
});

test('the capture bar appears even over the main window to ask a question, unless the meeting’s note is visible', () => {
  focusMain(true);
  record();
  capture.ask('call-ended');
  // The main window has the focus here, so only the question can be the reason for the bar to
  // show.
  expect(isShowing()).toBe(true);
  capture.showNote(true);
  expect(isShowing()).toBe(false);
  capture.showNote(false);
  capture.answer(false);
  expect(isShowing()).toBe(false);
  focusMain(false);
  barWindow().close();
  capture.ask('sleep');
  barWindow().webContents.emit('did-finish-load');
  expect(isShowing()).toBe(true);
});

test('a new capture bar opens when the page of the old one crashes, or when another user signs in', () => {
  setSignedInUser('7@acme');
  record();
  const first = barWindow();
  first.webContents.emit('render-process-gone', {}, { reason: 'crashed' });
  // The crash destroys the window, and the next change of the recording is given the chance to
  // open another.
  capture.paused();
  const second = barWindow();
  expect([first.destroyed, second === first]).toEqual([true, false]);
  setSignedInUser(null);
  // Signing out leaves the bar open. It is replaced only when a different user signs in.
  expect(second.destroyed).toBe(false);
  setSignedInUser('8@acme');
  expect([second.destroyed, barWindow() === second]).toEqual([true, false]);
});

test('the capture bar shows the recorded time without the pauses, and no sound levels during a pause', () => {
  // 3,725 seconds are 1 hour, 2 minutes and 5 seconds. The 10 seconds of the pause below don't
  // count, so one more second of recording gives 1:02:06.
  record(3_725_000);
  capture.level('mic', 0.25);
  expect(view()).toMatchObject({ elapsed: '1:02:05', levels: { mic: 0.25, system: 0 } });
  capture.paused();
  vi.advanceTimersByTime(10_000);
  expect(view()).toMatchObject({ elapsed: '1:02:05', paused: true, levels: { mic: 0, system: 0 } });
  capture.resumed();
  vi.advanceTimersByTime(1000);
  expect(view().elapsed).toBe('1:02:06');
});

test('the capture bar asks whether the call is over, and shows the time left to answer', () => {
  record();
  capture.ask('call-ended', 'teams');
  // 49 seconds left after 11 show that the user has a minute to answer.
  vi.advanceTimersByTime(11_000);
  expect(view().question).toEqual({
    title: 'ai_notepad_call_ended_question',
    detail: 'ai_notepad_call_ended_reason_app',
    countdown: 'ai_notepad_call_ended_countdown 0:49',
  });
  capture.answer(false);
  // For an app that it doesn't know, the bar falls back to a text that speaks of a call in
  // general.
  capture.ask('call-ended', 'frobnicator');
  expect(view().question?.detail).toBe('ai_notepad_call_ended_reason_call');
});

test('the capture bar shows every recording problem, and a double click downloads a missing speech model only once', async () => {
  record();
  // Reported in a different order than expected below: the bar sorts its warnings by kind, not by
  // time.
  for (const problem of ['screen-refused', 'mic-blocked', 'model-missing'] as const) capture.problem(problem);
  expect(view().warnings.map(({ kind, text }) => [kind, text])).toEqual([
    ['transcription', 'capture_bar_model_missing'],
    ['mic', 'capture_bar_mic_blocked'],
    ['system', 'capture_bar_screen_refused'],
  ]);
  // Keeps the download pending until the test rejects it, so that the second click falls into the
  // running attempt.
  let fail: (failure: Error) => void = () => {};
  retryTranscription.mockReturnValue(
    new Promise((_, reject) => {
      fail = reject;
    }),
  );
  await fromBar(channels.fix, 'transcription');
  await fromBar(channels.fix, 'transcription');
  expect(retryTranscription).toHaveBeenCalledOnce();
  expect(view().warnings[0]).toMatchObject({ text: 'capture_bar_model_downloading', busy: true });
  fail(new Error('no network'));
  // Lets the rejected promise reach its handlers without moving the clock, so the notice has its
  // full 3 seconds ahead.
  await vi.advanceTimersByTimeAsync(0);
  expect(view()).toMatchObject({ notice: 'capture_bar_model_failed', warnings: [{ busy: false }, {}, {}] });
  vi.advanceTimersByTime(3000);
  expect(view().notice).toBe(null);
});

test.each([
  ['darwin', 'capture_bar_fix'],
  ['linux', null],
] as const)(
  'on %s, the button that opens the system’s settings has the label %s (null: there is no button)',
  (platform, fix) => {
    capture.started();
    capture.problem('mic-blocked');
    const words = { translate: (key: string) => key, language: 'en-US', notice: null };
    // The platform is passed in as a fact, so both cases can be checked on any system and without
    // a window.
    const facts = { state: capture.getState(), levels: null, now: 0, modelBusy: false, platform, ...words };
    expect(captureBarView(facts).warnings).toMatchObject([{ kind: 'mic', fix }]);
  },
);

test('a line that the user types in the capture bar is added to the note, or returned to the bar when the note can’t be changed', async () => {
  record();
  const senderOf = (id: string, ok: unknown) => fromPage(main, zozuriChannels.captureLineAdded, { id, ok });
  // The last text is only white space and must not reach the note, so three lines are expected
  // there.
  for (const text of ['  Anna \n sends  it ', 'Refused', 'Unanswered', ' \n '])
    await fromBar(channels.addLine, { text });
  const [first, second, third] = linesToNote();
  expect(linesToNote().map(({ text }) => text)).toEqual(['Anna sends it', 'Refused', 'Unanswered']);
  await senderOf(first?.id ?? '', true);
  // Only a real `true` counts as added. Any other answer returns the text to the bar.
  await senderOf(second?.id ?? '', 'yes');
  // The third line has had no answer for 5 seconds and is returned as refused. The late `true`
  // below must not produce a second result for it.
  vi.advanceTimersByTime(5000);
  await senderOf(third?.id ?? '', true);
  expect(results().map(([, result]) => result)).toEqual([
    { ok: true, text: 'Anna sends it' },
    { ok: false, text: 'Refused' },
    { ok: false, text: 'Unanswered' },
  ]);
  main.destroy();
  // With the main window gone there is nobody to answer, so the line comes back without waiting
  // for the timeout.
  await fromBar(channels.addLine, { text: 'No window' });
  expect(results().at(-1)?.[1]).toEqual({ ok: false, text: 'No window' });
});

test('a line that could not be added to the note is not returned to the next user', async () => {
  setSignedInUser('7@acme');
  record();
  await fromBar(channels.addLine, { text: 'Ask for a raise' });
  setSignedInUser('8@acme');
  // The time for an answer runs out under the new user, whose bar must not receive the text of the
  // one before.
  vi.advanceTimersByTime(5000);
  expect(results()).toEqual([]);
});

test('the capture bar accepts only valid commands, and only from its own page', async () => {
  record();
  // `stop` itself would be valid, so it can be turned down only because of the window that it
  // comes from.
  await fromBar(channels.command, 'stop', main);
  await fromBar(channels.command, 'format');
  expect(control).not.toHaveBeenCalled();
  await fromBar(channels.command, 'pause-toggle');
  expect(control).toHaveBeenCalledExactlyOnceWith('pause');
});

test('the capture bar opens where the user has dragged it, even after a restart', async () => {
  record();
  // The bar starts 16 pixels from the top and right edges: 1600 - 480 - 16 = 1104.
  expect(barWindow().bounds).toEqual({ x: 1104, y: 16, width: 480, height: 48 });
  const drag = (phase: string, dx: number, dy: number) => fromBar(channels.drag, { phase, dx, dy });
  await drag('start', 0, 0);
  await drag('move', -100, 50);
  expect(existsSync(stateFile)).toBe(false);
  // Distances count from the start of the drag, not from the last move: 1104 - 1000 = 104 and 16 +
  // 834 = 850. Nothing is saved before the drag ends.
  await drag('end', -1000, 834);
  expect(JSON.parse(readFileSync(stateFile, 'utf8'))).toEqual({ version: 1, position: { x: 104, y: 850 } });
  start();
  record();
  expect(barWindow().bounds).toMatchObject({ x: 104, y: 850 });
  // At the bottom of the screen, the bar grows upwards.
  await fromBar(channels.height, 300);
  // The requested 300 are limited to 220, and the top moves up to 680 so that the bar ends at the
  // screen's lower edge, 900.
  expect(barWindow().bounds).toMatchObject({ y: 680, height: 220 });
  // The bar keeps its height when it is hidden and shown again.
  focusMain(true);
  focusMain(false);
  expect(barWindow().bounds).toMatchObject({ y: 680, height: 220 });
  await fromBar(channels.height, 10);
  // A height of 10 is raised to 48, and the bar returns to the place where the user left it, not
  // to 680.
  expect(barWindow().bounds).toMatchObject({ y: 850, height: 48 });
  app.quit();
});

// At x = 1500 only 100 of 480 pixels would be visible, so the corner is used. A screen of 300
// leaves 300 - 2 * 16 = 268 for the bar. At 200 the same sum gives 168, which is below the minimum
// of 240.
test.each([
  ['at its last position', { x: 10, y: 10 }, 1600, { x: 10, y: 10, width: 480 }],
  [
    'in the corner if too little of it would be visible at its last position',
    { x: 1500, y: 10 },
    1600,
    { x: 1104, y: 16 },
  ],
  ['smaller on a small screen', null, 300, { x: 16, width: 268 }],
  ['with its minimum width on a tiny screen', null, 200, { width: 240 }],
])('the capture bar opens %s', (_, saved, width, place) => {
  const [display] = screen.displays;
  screen.displays = [{ ...display, workArea: { x: 0, y: 0, width, height: 900 } }];
  expect(placeCaptureBar(saved)).toMatchObject(place);
  screen.displays = [display as never];
});

test.each([null, { x: 1000, y: 10 }])(
  'a capture bar with the saved position %j does not cover the controls of a screen recording',
  (position) => {
    focusMain(false);
    if (position) saveCaptureBarPosition(stateFile, position);
    record();
    // Both starting places would overlap these controls: the corner spans 1104 to 1584 and the
    // saved position 1000 to 1480, while the controls begin at 1320.
    const controls = new BrowserWindow({ x: 1320, y: 16, width: 64, height: 274 });
    claimRecordingTransport({ surface: 'overlay', ownerId: 0, overlayWindow: controls as never });
    makeRoomForControls();
    const { x, width } = barWindow().bounds;
    expect([isShowing(), x + width < controls.bounds.x]).toEqual([true, true]);
    // The claim lies outside `start`, so it is given back for the tests that follow.
    releaseRecordingTransport('overlay');
  },
);

test('a line that the user types in the capture bar is shortened if it is too long', () => {
  // The text has 1,001 characters. The cut must not leave the space after the 999th letter at the
  // end.
  expect(cleanCaptureBarLine({ text: `${'a'.repeat(999)} b` })).toBe('a'.repeat(999));
  // Input without a text gives an empty line instead of an error, since it comes from a page.
  expect([{}, null, { text: 7 }].map(cleanCaptureBarLine)).toEqual(['', '', '']);
});

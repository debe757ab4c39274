import { beforeEach, expect, test, vi } from 'vitest';
import { MINUTE_MS } from '../../common/durations';
import type { CaptureProblem, DetectionUpdate } from '../../common/zozuri/zozuriRecords';
import { BrowserWindow, resetFakeElectron } from '../testing/fakeElectron';
import { isRealCall } from './captureRules';
import { createMeetingCapture, type MeetingCapture } from './createMeetingCapture';

vi.mock('electron', () => import('../testing/fakeElectron'));

let main: BrowserWindow;
let capture: MeetingCapture;
const send = vi.fn((_channel: string, _payload: unknown) => {});
const finish = vi.fn();
const onCallGoesOn = vi.fn();
const onRecordingGoesOn = vi.fn();
const onSleepQuestionMissed = vi.fn();

function create(silenceIsDelivered = false): void {
  capture = createMeetingCapture({
    send,
    getMainWindow: () => main as never,
    silenceIsDelivered,
    finish,
    onCallGoesOn,
    onRecordingGoesOn,
    onSleepQuestionMissed,
  });
}

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  vi.clearAllMocks();
  resetFakeElectron();
  main = new BrowserWindow();
  create();
  return () => {
    capture.dispose();
    vi.useRealTimers();
  };
});

const pushes = (name: string) => send.mock.calls.filter(([channel]) => channel === `zozuri:capture-${name}`);
const update = (changes: Partial<DetectionUpdate>): DetectionUpdate => ({
  state: 'inCall',
  confidence: 80,
  matchedApp: '',
  signals: {},
  diagnostics: {},
  ts: 0,
  ...changes,
});
/** Simulates a conversation in which the user and the other participants speak. */
function talk(ms: number): void {
  for (let passed = 0; passed < ms; passed += 10_000) {
    vi.advanceTimersByTime(10_000);
    for (const source of ['mic', 'system'] as const) capture.level(source, 0.1);
    capture.speech('mic');
  }
}

test('the total length of all pauses is still known after the capture has stopped', () => {
  capture.started({ startedAt: 1000 });
  for (const ms of [5000, 7000]) {
    capture.paused();
    vi.advanceTimersByTime(ms);
    capture.resumed();
  }
  capture.stopped();
  expect(capture.getState()).toMatchObject({ recording: false, startedAt: 1000, pausedMs: 12_000 });
  send.mockClear();
  capture.stopped();
  expect(send).not.toHaveBeenCalled();
});

test('after 15 minutes without a word, the user is asked whether the meeting is over, and the capture ends if they do not answer', () => {
  capture.started();
  vi.advanceTimersByTime(15 * MINUTE_MS);
  expect(capture.getState().question?.reason).toBe('silence');
  capture.answer(false);
  vi.advanceTimersByTime(14 * MINUTE_MS);
  expect(capture.getState().question).toBeNull();
  vi.advanceTimersByTime(MINUTE_MS);
  capture.ask('call-ended', 'zoom');
  expect(capture.getState().question?.reason).toBe('silence');
  capture.paused();
  vi.advanceTimersByTime(MINUTE_MS - 1000);
  expect(finish).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1000);
  expect(finish).toHaveBeenCalledOnce();
  expect(capture.getState()).toMatchObject({ finishing: true, question: null });
  capture.requestFinish();
  expect(finish).toHaveBeenCalledOnce();
});

test.each<CaptureProblem>(['engine-missing', 'model-missing'])(
  'the user is not asked whether the meeting is over while the transcription has the problem "%s"',
  (problem) => {
    capture.callSignal(update({}));
    capture.started();
    vi.advanceTimersByTime(15 * MINUTE_MS);
    expect(capture.getState()).toMatchObject({ question: { reason: 'silence' }, silent: { mic: true, system: true } });
    capture.problem(problem);
    vi.advanceTimersByTime(60 * MINUTE_MS);
    expect(capture.getState()).toMatchObject({ question: null, silent: { mic: false, system: false } });
    capture.clearProblem(problem);
    vi.advanceTimersByTime(MINUTE_MS - 1000);
    expect(capture.getState()).toMatchObject({ question: null, silent: { mic: false } });
    expect(finish).not.toHaveBeenCalled();
  },
);

test('when the conversation goes on, the app no longer asks whether the meeting is over', () => {
  capture.started();
  capture.ask('call-ended');
  capture.speech('mic');
  expect(capture.getState().question?.reason).toBe('call-ended');
  capture.speech('system');
  expect([capture.getState().question, onCallGoesOn.mock.calls.length]).toEqual([null, 1]);
  // While the app already asks because of silence, the end of a call opens no second question. So the end must be
  // detected again afterwards.
  capture.ask('silence');
  capture.speech('mic');
  expect([capture.getState().question, onCallGoesOn.mock.calls.length]).toEqual([null, 2]);
  expect(onRecordingGoesOn).not.toHaveBeenCalled();
  capture.ask('call-ended');
  capture.answer(false);
  expect(onRecordingGoesOn).toHaveBeenCalledOnce();
});

test('after the computer has slept, the user is asked whether the meeting is over', () => {
  capture.started();
  capture.systemResumed();
  expect(capture.getState().question).toBeNull();
  capture.systemSuspended();
  capture.systemResumed();
  expect(capture.getState().question).toMatchObject({ reason: 'sleep', app: null });
});

test.each([
  ['is offered again if somebody speaks', () => {}, talk, 1],
  ['is not offered again if nobody speaks', () => {}, vi.advanceTimersByTime, 0],
  ['is not offered again if the user has paused the recording', () => capture.paused(), talk, 0],
])('when the user misses the question after a sleep, the recorded call %s', (_, prepare, wait, offers) => {
  capture.started();
  prepare();
  capture.systemSuspended();
  vi.advanceTimersByTime(MINUTE_MS);
  capture.systemResumed();
  wait(MINUTE_MS);
  expect([finish.mock.calls.length, onSleepQuestionMissed.mock.calls.length]).toEqual([1, offers]);
});

test.each([
  { delivered: false, silent: false },
  { delivered: true, silent: true },
])(
  'the user is warned ($silent) when no more sound levels of the other participants arrive, but only if levels also arrive during silence ($delivered)',
  ({ delivered, silent }) => {
    create(delivered);
    capture.started();
    vi.advanceTimersByTime(10 * MINUTE_MS);
    expect(capture.getState().silent).toEqual({ mic: true, system: false });
    capture.callSignal(update({}));
    talk(MINUTE_MS);
    expect(capture.getState().silent).toEqual({ mic: false, system: false });
    vi.advanceTimersByTime(MINUTE_MS);
    expect(capture.getState().silent).toEqual({ mic: true, system: silent });
  },
);

test('problems with the computer’s sound disappear as soon as this sound is heard', () => {
  capture.problem('mic-blocked');
  capture.started();
  capture.problem('screen-refused');
  capture.problem('model-missing');
  expect(capture.getState().problems).toEqual(['model-missing', 'screen-refused']);
  capture.level('system', 0.001);
  expect(capture.getState().problems).toHaveLength(2);
  capture.level('system', 0.002);
  expect(pushes('state').at(-1)?.[1]).toMatchObject({ problems: ['model-missing'] });
});

test('the page gets sound levels at most four times a second, unless a warning appears or disappears', () => {
  capture.started();
  for (let count = 0; count < 10; count += 1) capture.level('mic', 0.5);
  expect(pushes('levels')).toHaveLength(1);
  vi.advanceTimersByTime(250);
  capture.level('mic', Number.NaN);
  expect(pushes('levels').at(-1)?.[1]).toMatchObject({ mic: { level: 0 } });
});

test('a call in a second app is reported once, after two detections in a row', () => {
  capture.started({ app: ' Teams ' });
  const see = (matchedApp: string) => capture.callSignal(update({ matchedApp }));
  for (const app of ['Zoom', 'teams', 'Zoom']) see(app);
  expect(capture.getState().secondCall).toBeNull();
  see('zoom');
  expect(capture.getState().secondCall).toEqual({ app: 'zoom' });
  capture.dismissSecondCall();
  for (const app of ['Zoom', 'Zoom']) see(app);
  expect(capture.getState().secondCall).toBeNull();
});

test('during a capture, the floating bar is needed while the main window is not focused', () => {
  const surfaces: boolean[] = [];
  capture.onSurfaceChange(() => {
    throw new Error('gone');
  });
  capture.onSurfaceChange(({ wantsFloatingBar }) => surfaces.push(wantsFloatingBar));
  capture.started();
  expect([main.visible, main.focused]).toEqual([true, false]);
  main.focus();
  main.emit('focus');
  main.emit('focus');
  main.destroy();
  capture.stopped();
  expect(surfaces).toEqual([true, false, true, false]);
  expect(main.listenerCount('focus')).toBe(0);
});

const hinted = { rendererMicHint: true };
test.each<[boolean, Partial<DetectionUpdate>]>([
  [true, {}],
  [false, { confidence: 69 }],
  [false, { signals: hinted }],
  [false, { signals: { ...hinted, dedicatedInCall: true }, diagnostics: { callAppAudioActive: true } }],
  [true, { signals: { ...hinted, dedicatedInCall: true }, diagnostics: { callAppAudioActive: false } }],
  [true, { signals: hinted, diagnostics: { dedicatedMediaRisingConfirmed: true } }],
  [false, { signals: hinted, diagnostics: { processAudioAvailable: true, webrtcConfirmed: true } }],
  [true, { signals: hinted, diagnostics: { processAudioAvailable: true, micAppAllowlisted: true } }],
  [true, { signals: hinted, diagnostics: { webrtcConfirmed: true } }],
])('an update from the agent counts as a call: %s (fields of the update: %j)', (isCall, changes) => {
  expect(isRealCall(update(changes))).toBe(isCall);
});

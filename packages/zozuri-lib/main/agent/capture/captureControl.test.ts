/*
 * Runs the agent manager with a fake transcription service and checks how captures start, pause,
 * stop and become notes. `start` wires up the manager and writes its events to `happened`, while
 * finished captures go to `filed`. A finished capture waits for its transcription to end, which a
 * test decides by calling `end` in `captures`, so lines can still be added after the stop. The
 * last two tests check the timing and text of transcript lines without using the manager.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ipcMain } from 'electron';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { monotonicTime } from '../../../../../common/monotonicTime';
import { zozuriChannels as channels } from '../../../../../common/zozuri/zozuriChannels';
import type { TranscriptLine } from '../../../../../common/zozuri/zozuriRecords';
import { ZozuriEventBus } from '../../ZozuriEventBus';
import { createCallSignalAgentManager } from '../agentManager';
import type { AgentManagerOptions, FinishedCapture } from '../managerContext';
import { insertTurn, type SessionTurn, transcriptOf, turnTiming } from './sessionTurns';

vi.mock('electron', () => import('../../../../../main/testing/fakeElectron'));

let manager: ReturnType<typeof createCallSignalAgentManager>;
let happened: string[];
let filed: FinishedCapture[];
/**
 * The captures that were started, in order. `say` adds a line to the transcript, and `end` completes the transcript.
 */
let captures: { say: typeof say; end: () => void }[];
/** Called when the transcription is stopped. */
let onStop: () => void;

function start(options: AgentManagerOptions = {}) {
  const eventBus = new ZozuriEventBus();
  for (const event of ['capture:start', 'capture:stop', 'capture:paused', 'capture:hint'] as const) {
    eventBus.on(event, () => happened.push(event));
  }
  eventBus.on('capture:focus-requested', () => happened.push('focus'));
  eventBus.on('call-end-finalize', (event) => happened.push(event.finalized ? 'filed' : 'empty'));
  eventBus.on('session:close', () => happened.push('closed'));
  // `startCapture` makes this promise and `stopCapture` returns it, so a stop stays pending until
  // the test calls `end`. Each `say` in `captures` keeps the number of its own capture, which
  // tells late lines apart.
  let drain: Promise<void>;
  const deepgramService = {
    startCapture(capture: number) {
      happened.push('listens');
      drain = new Promise((end) => {
        captures.push({ say: (text, more) => say(text, { ...more, capture }), end });
      });
    },
    stopCapture() {
      onStop();
      return drain;
    },
    setPaused: (paused: boolean) => happened.push(`paused ${paused}`),
  };
  const settingsPath = join(mkdtempSync(join(tmpdir(), 'capture-')), 'zozuri-settings.json');
  const onSummarizeRequested = (capture: FinishedCapture) => filed.push(capture);
  const quiet = { debug() {}, info() {}, warn() {}, error() {} };
  const given = {
    log: quiet,
    eventBus,
    deepgramService,
    settingsPath,
    onSummarizeRequested,
    panelEnabled: false,
    localSaveEnabled: false,
    callEndFlushWaitMs: 0,
  };
  return createCallSignalAgentManager({ ...given, ...options });
}

const say = (text: string, more: Partial<TranscriptLine> = {}) =>
  manager.handleTranscript({ text, isFinal: true, source: 'mic', ...more });
const takeHappened = () => happened.splice(0);

beforeEach(() => {
  // `setImmediate` is left real, so that a test can use it to let pending promises run while the
  // clock stands still.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'] });
  for (const level of ['log', 'debug', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  happened = [];
  filed = [];
  onStop = () => {};
  captures = [];
  manager = start();
});
afterEach(() => {
  manager.stop();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Waits until the host has received this many captures. This takes real time, because the code uses timers that can't
 * be faked.
 */
const isFiled = (count: number) => vi.waitFor(() => expect(filed).toHaveLength(count), 5000);

test('passes on each finished capture only once, including its last words', async () => {
  // The second start returns false and starts nothing, but still asks for focus, hence the two
  // focus events.
  expect([manager.startCapture(), manager.startCapture()]).toEqual([true, false]);
  expect(takeHappened()).toEqual(['capture:start', 'listens', 'focus', 'focus']);
  vi.advanceTimersByTime(12_000);
  say('we have to decide today');
  manager.handleTranscript({ gap: true, startAt: Date.now(), endAt: Date.now() + 4000, reason: 'engine' });
  say('a warning', { isError: true });
  // Pausing twice succeeds but has an effect only once, while resuming a running capture returns
  // false.
  expect([manager.pauseCapture(), manager.pauseCapture(), manager.resumeCapture(), manager.resumeCapture()]).toEqual([
    true,
    true,
    true,
    false,
  ]);
  const first = manager.finishCapture();
  const again = manager.finishCapture();
  // The session closes as soon as the capture stops, before the last words are in and the note is
  // filed.
  expect(takeHappened()).toEqual(['paused true', 'capture:paused', 'paused false', 'capture:stop', 'closed']);
  say('the last words', { source: 'system', speaker: 'B' });
  captures[0]?.end();
  await Promise.all([first, again]);
  await isFiled(1);
  // Five words count as 2 seconds, so a line that arrives at 12 seconds starts at 10. The warning
  // is left out altogether, and the gap appears in the transcript but not in the segments.
  expect(filed[0]).toMatchObject({
    transcript: 'Me: we have to decide today\n[transcript gap: 4s, engine]\nThem B: the last words',
    durationSec: 12,
    segments: [
      { startMs: 10_000, endMs: 12_000, source: 'mic', text: 'we have to decide today' },
      { source: 'system', speaker: 'B', text: 'the last words' },
    ],
  });
  await vi.waitFor(() => expect(takeHappened()).toEqual(['filed']));
});

test('when one meeting follows another, late transcript lines are added to the right meeting', async () => {
  manager.startCapture();
  say('first meeting');
  const filing = manager.finishCapture();
  manager.startCapture();
  manager.finishCapture();
  manager.startCapture();
  const [first, second, third] = captures;
  // Speaking in reverse order shows that a line goes to the capture whose number it carries, not
  // to the one that is running.
  third?.say('third meeting');
  second?.say('second meeting');
  second?.end();
  // Lets the end of the second transcription take effect while the first is still open. The first
  // must nevertheless be filed first.
  await new Promise(setImmediate);
  first?.say('until its end');
  first?.end();
  await filing;
  await isFiled(2);
  // The third capture is still running, so this must not close the session.
  manager.endCaptureSession();
  expect(filed.map(({ transcript }) => transcript)).toEqual(['Me: first meeting until its end', 'Me: second meeting']);
  expect(happened.at(-1)).not.toBe('closed');
  third?.end();
  await manager.finishCapture();
  expect(filed.at(-1)?.transcript).toBe('Me: third meeting');
});

test('lines that are transcribed after a capture has stopped still belong to its meeting', async () => {
  for (const name of ['first', 'second']) {
    manager.startCapture();
    // The line arrives while `stopCapture` is still running, before the manager has the promise to
    // wait for.
    onStop = () => {
      captures.at(-1)?.say(`end of the ${name}`);
      captures.at(-1)?.end();
    };
    await manager.finishCapture();
  }
  expect(filed.map(({ transcript }) => transcript)).toEqual(['Me: end of the first', 'Me: end of the second']);
});

test('transcript lines are sorted by the time at which they were said, even if they arrive late', async () => {
  manager.startCapture();
  vi.advanceTimersByTime(60_000);
  const saidAt = monotonicTime() - 30_000;
  say('second');
  // With the clock set back an hour, "third" would come before the others if lines were sorted by
  // system time.
  vi.setSystemTime(Date.now() - 3_600_000);
  say('third');
  // `endedAt` puts this line at 30 seconds, although it arrives last, at 60. Neighbouring lines of
  // one source are joined in the transcript but stay separate segments.
  say('first', { source: 'system', endedAt: saidAt });
  captures[0]?.end();
  await manager.finishCapture();
  await isFiled(1);
  expect(filed[0]?.transcript).toBe('Them: first\nMe: second third');
  expect(filed[0]?.segments?.map(({ endMs }) => Math.round(endMs / 1000))).toEqual([30, 60, 60]);
});

test('a capture without any words is reported as empty, and does not become a note', async () => {
  manager.startCapture();
  vi.advanceTimersByTime(5000);
  manager.handleTranscript({ gap: true, startAt: Date.now() - 3000, endAt: Date.now(), reason: 'engine' });
  captures[0]?.end();
  await manager.finishCapture();
  await vi.waitFor(() => expect(happened).toContain('empty'));
  expect(filed).toEqual([]);
});

test('the app suggests headphones once, after the microphone has picked up the loudspeakers three times', () => {
  manager.startCapture();
  takeHappened();
  // The third dropped echo brings the hint, and the fourth and fifth show that it isn't repeated.
  for (let count = 0; count < 5; count++) say('', { echoDropped: true });
  expect(takeHappened()).toEqual(['capture:hint']);
});

test('the main page is asked to open the microphone when a capture starts and after a reload, and to change it when the user chooses another one', () => {
  manager.stop();
  const send = vi.fn();
  const mainWindow = { isDestroyed: () => false, isMinimized: () => false, webContents: { send } };
  manager = start({ mainWindow: mainWindow as unknown as NonNullable<AgentManagerOptions['mainWindow']> });
  const asked = () => send.mock.calls.filter(([channel]) => channel === channels.startPageAudio).length;
  manager.setLoggedIn(true);
  expect(asked()).toBe(0);
  manager.startCapture();
  // A login during a capture stands for a reloaded page, which is asked again. The login before
  // the capture sent nothing.
  manager.setLoggedIn(true);
  expect(asked()).toBe(2);
  ipcMain.emit(channels.panelSelectMicrophone, {}, { deviceId: 'usb' });
  expect(send).toHaveBeenCalledWith(channels.selectMicrophone, { deviceId: 'usb' });
});

// Only the length of given times is used: 1700 - 200 = 1500 ms, ending at 12,000. Without them it
// comes from the text, 2000 ms for five words and 500 ms for one. A hundred words would begin
// before the capture, so the start stays at 0.
test.each([
  ['five words said just now', {}, { startMs: 10_000, endMs: 12_000 }],
  ['timed', { startMs: 200, endMs: 1700 }, { startMs: 10_500, endMs: 12_000 }],
  ['one', {}, { startMs: 11_500, endMs: 12_000 }],
  ['word '.repeat(100), {}, { startMs: 0, endMs: 12_000 }],
])('a transcript line gets the time at which it was said: "%s"', (text, times, expected) => {
  expect(turnTiming({ text, isFinal: true, source: 'mic', ...times }, 0, 12_000)).toEqual(expected);
});

test('a gap in the transcript without a known end lasts until the next line', () => {
  const turns: SessionTurn[] = [];
  insertTurn(turns, { text: 'later', source: 'mic', at: 9000 });
  // The gap lasts from 2000 to the next line at 9000, so 7 seconds, although the turns are
  // inserted out of order.
  insertTurn(turns, { gap: true, startAt: 2000, endAt: null, reason: null, at: 2000 });
  insertTurn(turns, { text: 'earlier', source: 'mic', at: 1000 });
  expect(transcriptOf(turns, 60_000)).toBe('Me: earlier\n[transcript gap: 7s]\nMe: later');
});

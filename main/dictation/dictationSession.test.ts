/*
 * Tests dictation from the page's side: requests go in through the fake IPC, and transcripts and
 * states are read from what was sent to the page. The speech engine, the model lookup and the
 * meeting state are mocks controlled through `machine`, so a test can let an engine speak, fail or
 * finish late. The session module stays loaded for all tests, so the setup ends a dictation that
 * is still running before it resets the mocks.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { dictationChannels as channels } from '../../common/dictationChannels';
import type { TranscriptEvent } from '../../common/zozuri/zozuriRecords';
import { hostState } from '../startup/hostState';
import { BrowserWindow, ipcMain, resetFakeElectron } from '../testing/fakeElectron';
import { fromPage } from '../testing/fromPage';
import { installDictationHandlers } from './dictationSession';

interface Engine {
  /**
   * Plays the part of the engine: calling it delivers a transcript event to the session.
   */
  tell: (event: Partial<TranscriptEvent>) => void;
  start: (options: object) => Promise<void>;
  feedAudio: (source: string, sound: Uint8Array) => void;
  flush: () => void;
  stop: () => Promise<void>;
}

const machine = vi.hoisted(() => ({
  engines: [] as Engine[],
  isInMeeting: false,
  isDictating: false,
  sidecar: '/whisper-sidecar' as string | null,
  model: vi.fn(async (): Promise<string> => '/model'),
}));
vi.mock('electron', () => import('../testing/fakeElectron'));
vi.mock('../../packages/zozuri-lib/main/getSidecarPaths', () => ({
  getSidecarPaths: () => ({ whisperSidecar: machine.sidecar }),
}));
vi.mock('../zozuri/zozuriService', () => ({
  isZozuriCaptureActive: () => machine.isInMeeting,
  resolveWhisperModelPath: machine.model,
  setDictating: (isDictating: boolean) => {
    machine.isDictating = isDictating;
  },
}));
vi.mock('../../packages/zozuri-lib/main', () => ({
  createWhisperEngine({ onTranscript }: { onTranscript: Engine['tell'] }) {
    const engine: Engine = {
      tell: onTranscript,
      start: vi.fn(async () => {}),
      feedAudio: vi.fn(),
      flush: vi.fn(),
      stop: vi.fn(async () => {}),
    };
    // Engines are kept in order of creation, so a test can address an earlier one after a new
    // dictation has begun.
    machine.engines.push(engine);
    return engine;
  },
}));

let page: BrowserWindow;

beforeEach(async () => {
  vi.useFakeTimers();
  // The handlers are installed again for each test, so those of the previous test are removed
  // first.
  ipcMain.removeAllListeners();
  ipcMain.requests.clear();
  resetFakeElectron();
  page = new BrowserWindow();
  hostState.mainWindow = page as never;
  installDictationHandlers(() => page as never);
  // Must come before the reset below, because the previous test may have left a dictation active,
  // and the next `begin` would then be answered with `alreadyActive`.
  await fromPage(page, channels.end);
  Object.assign(machine, { engines: [], isInMeeting: false, sidecar: '/whisper-sidecar' });
  machine.model.mockResolvedValue('/model');
  // Vitest runs the returned function after each test.
  return () => vi.useRealTimers();
});

const begin = (request: unknown = {}) => fromPage(page, channels.start, request);
const heard = () =>
  page.webContents.sent.filter(([channel]) => channel === channels.transcript).map(([, line]) => line);
/**
 * `more` is spread last, so it can override the source or mark a line as not final.
 */
const line = (text: string, more: object = {}) => ({ text, isFinal: true, source: 'mic' as const, ...more });

test.each([
  [{ isInMeeting: true }, 'meeting-capture-active'],
  [{ sidecar: null }, 'sidecar-missing'],
])('dictation does not start in the state %o, and returns the reason "%s"', async (state, reason) => {
  Object.assign(machine, state);
  expect(await begin()).toEqual({ ok: false, reason });
  expect([machine.engines, machine.isDictating]).toEqual([[], false]);
});

test('dictation reports a missing speech model', async () => {
  // The lookup fails with "offline", but the page gets the fixed reason `model-missing`.
  machine.model.mockRejectedValue(new Error('offline'));
  expect(await begin()).toEqual({ ok: false, reason: 'model-missing' });
  expect(machine.isDictating).toBe(false);
});

test('the page receives every dictated sentence, even one that is transcribed while the dictation ends', async () => {
  await begin({ language: 'pt-BR' });
  const [engine] = machine.engines as [Engine];
  // The region is cut from the language: `pt-BR` reaches the engine as `pt`.
  expect(engine.start).toHaveBeenCalledWith(expect.objectContaining({ language: 'pt', modelPath: '/model' }));
  expect(await begin()).toEqual({ ok: true, alreadyActive: true });
  await fromPage(page, channels.audioChunk, new Uint8Array([1, 2]).buffer);
  expect(engine.feedAudio).toHaveBeenCalledExactlyOnceWith('mic', new Uint8Array([1, 2]));
  // Of these three events, the page gets just the second, trimmed. The first is not final, and the
  // third comes from the system's sound instead of the microphone.
  for (const event of [line('Hel', { isFinal: false }), line(' Hello. '), line('Other', { source: 'system' })])
    engine.tell(event);
  // The engine reports its last sentence while it is being stopped, so the session must still
  // forward transcripts until `stop` has finished.
  engine.stop = async () => engine.tell(line('Goodbye.'));
  expect(await fromPage(page, channels.end)).toEqual({ ok: true });
  expect(heard()).toEqual([{ text: 'Hello.' }, { text: 'Goodbye.' }]);
});

test('a new dictation does not receive the last words of the previous one', async () => {
  await begin();
  // Deliberately not awaited, so that the new dictation begins while the old one is still ending.
  void fromPage(page, channels.end);
  await begin();
  machine.engines[0]?.tell(line('Old.'));
  machine.engines[1]?.tell(line('New.'));
  expect(heard()).toEqual([{ text: 'New.' }]);
});

test('dictation does not start if the page ends it before the speech model is found', async () => {
  let found = (_path: string) => {};
  // The lookup stays pending until `found` is called, which lets the end request arrive in
  // between.
  machine.model.mockReturnValue(
    new Promise((resolve) => {
      found = resolve;
    }),
  );
  const response = begin();
  await fromPage(page, channels.end);
  found('/model');
  expect(await response).toMatchObject({ ok: false });
  // The model arrives after the end, so no engine may be created and the dictating flag must be
  // off.
  expect([machine.engines, machine.isDictating]).toEqual([[], false]);
});

test('dictation ends after ten minutes without audio, and when the speech engine fails', async () => {
  await begin();
  vi.advanceTimersByTime(599_000);
  // Audio restarts the ten minutes. The dictation is still active 1,198 seconds after its start,
  // and ends 600 seconds after this chunk.
  await fromPage(page, channels.audioChunk, new Uint8Array(2));
  vi.advanceTimersByTime(599_000);
  expect(machine.isDictating).toBe(true);
  vi.advanceTimersByTime(1000);
  expect(machine.isDictating).toBe(false);
  await begin();
  // The error comes with the source `system`, so it must be recognised before lines from that
  // source are ignored.
  machine.engines[1]?.tell(line('⚠ stopped', { isError: true, source: 'system' }));
  const states = page.webContents.sent.filter(([channel]) => channel === channels.state).map(([, state]) => state);
  // Other phases are filtered out, which leaves one error for each of the two dictations, in
  // order.
  expect(states.filter((state) => (state as { phase: string }).phase === 'error')).toEqual([
    { phase: 'error', reason: 'idle-timeout' },
    { phase: 'error', reason: 'engine-failed' },
  ]);
});

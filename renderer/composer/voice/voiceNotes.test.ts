// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeEach, expect, it, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { KV } from '../../foundation/KV';
import { lateBound } from '../../foundation/lateBound';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { chatService } from '../../server/chatService/chatService';
import * as service from '../../server/chatService/composerExtras';
import {
  cancelVoiceNote,
  cancelVoiceRecordingFor,
  resetVoiceNote,
  restoreVoiceNote,
  sendVoiceNoteAsync,
  startVoiceNoteAsync,
  stopVoiceNoteAsync,
} from './voiceNoteActions';

/**
 * One store serves all tests here, and `voiceNoteActions` keeps more state in module variables, so
 * `beforeEach` has to reset both.
 */
const { dispatch, getState } = store;
const voice = () => getState().composer.voice;
const place = { chatId: 'G5', roomId: 5 };
const start = (at: Partial<typeof place> & { threadRootId?: number } = {}) =>
  dispatch(startVoiceNoteAsync({ ...place, ...at }));

/**
 * Recorders in the order they were created. The list isn't emptied between tests, so a test takes
 * its own with `at(-1)`.
 */
const recorders: FakeRecorder[] = [];

/** Replaces `MediaRecorder`. Produces a chunk of audio every `chunkMs` milliseconds. */
class FakeRecorder extends EventTarget {
  /**
   * Accepts one type, so `startRecording` passes over both WebM entries of its list and picks
   * 'audio/mp4'.
   */
  static isTypeSupported = (type: string) => type === 'audio/mp4';
  readonly mimeType = 'audio/mp4';
  state = 'inactive';
  constructor() {
    super();
    recorders.push(this);
  }
  private timer: ReturnType<typeof setInterval> | undefined;
  /**
   * Each chunk is one byte, so the audio size counts chunks. One second at 250 ms gives 4 chunks,
   * and `stop` adds a fifth. An arrow function keeps `this` when the interval calls it.
   */
  private speak = () =>
    this.dispatchEvent(Object.assign(new Event('dataavailable'), { data: new Blob(['x'], { type: this.mimeType }) }));
  start(chunkMs: number) {
    this.state = 'recording';
    this.timer = setInterval(this.speak, chunkMs);
  }
  /**
   * The last chunk must come before the 'stop' event, because `startRecording`'s code waits for
   * that event and then builds the note from the chunks collected.
   */
  stop() {
    this.state = 'inactive';
    clearInterval(this.timer);
    this.speak();
    this.dispatchEvent(new Event('stop'));
  }
}

const track = { stop: vi.fn() };
const getUserMedia = vi.fn();

// Timers must be faked before anything is recorded, because durations are compared exactly.
// `resetVoiceNote` clears the module variables, which no Redux action reaches. Vitest runs the
// returned function after each test.
beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('MediaRecorder', FakeRecorder);
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } });
  track.stop.mockClear();
  getUserMedia.mockReset().mockResolvedValue({ getTracks: () => [track] });
  resetVoiceNote();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  return () => vi.useRealTimers();
});

// 200 ms is below the minimum of 300 ms, so `stop` gives null and the note is forgotten. The
// second recording hits the limit timer at 120,000 ms, which fixes its duration although the clock
// runs on to 121,000.
it('discards voice notes shorter than 0.3 seconds, and stops recording after two minutes', async () => {
  expect(await start()).toBe(true);
  await vi.advanceTimersByTimeAsync(200);
  expect(await dispatch(stopVoiceNoteAsync())).toBe(false);
  expect(voice()).toMatchObject({ phase: 'idle', error: null });
  await start();
  await vi.advanceTimersByTimeAsync(121_000);
  expect(voice()).toMatchObject({ phase: 'recorded', durationMs: 120_000, chatId: 'G5' });
  expect(track.stop).toHaveBeenCalledTimes(2);
  expect(await start({ chatId: 'G6' })).toBe(false);
});

test.each([
  ['NotAllowedError', 'Microphone access is blocked — allow it in System Settings, or type instead.'],
  ['NotFoundError', 'No microphone was found — connect one, or type instead.'],
  ['NotReadableError', 'Another app is using the microphone — close it, or type instead.'],
  ['TypeError', "Recording didn't work — try again, or type instead."],
])('explains the microphone error %s to the user', async (name, error) => {
  getUserMedia.mockRejectedValue(Object.assign(new Error(), { name }));
  expect(await start({ threadRootId: 9 })).toBe(false);
  // The change back to 'idle' carries only a phase and an error, so the thread set at 'starting'
  // must remain.
  expect(voice()).toMatchObject({ phase: 'idle', error, threadRootId: 9 });
});

// `start()` isn't awaited at first: it has already set the phase 'starting' when the discard
// raises `generation`. Once the microphone opens, the numbers differ and the new recording is
// cancelled, which stops the track once.
it('closes the microphone if the user discards the voice note while the microphone is opening', async () => {
  const started = start();
  dispatch(cancelVoiceNote());
  expect(await started).toBe(false);
  expect([voice().phase, track.stop.mock.calls.length]).toEqual(['idle', 1]);
});

it('stops the recording when the composer is closed, and keeps the voice note', async () => {
  await start({ threadRootId: 9 });
  await vi.advanceTimersByTimeAsync(1000);
  // Without an argument, `threadRootId` is null, and closing that composer must not stop a
  // recording made in thread 9.
  dispatch(cancelVoiceRecordingFor());
  expect(voice().phase).toBe('recording');
  dispatch(cancelVoiceRecordingFor({ threadRootId: 9 }));
  await vi.advanceTimersByTimeAsync(0);
  expect(voice()).toMatchObject({ phase: 'recorded', durationMs: 1000, threadRootId: 9 });
});

it('stops the recording when the microphone is disconnected, tells the user, and keeps the voice note', async () => {
  await start();
  await vi.advanceTimersByTimeAsync(1000);
  // Stops the recorder directly, not through `VoiceRecording.stop`. `stoppedAt` is then still
  // unset when the 'stop' event arrives, which is how a lost microphone is recognised. The
  // following 60 seconds must not count towards the duration.
  recorders.at(-1)?.stop();
  await vi.advanceTimersByTimeAsync(60_000);
  const error = 'The microphone was disconnected. Everything recorded up to that point is here.';
  expect(voice()).toMatchObject({ phase: 'recorded', durationMs: 1000, error });
});

it('restores an unsent voice note when the same user signs in again, and does not send it twice', async () => {
  const signIn = (userId: number) => {
    localStorage.setItem('domain', 'acme');
    localStorage.setItem('UserID', String(userId));
    KV.AppConf = undefined;
    dispatch({ type: 'navigation/resetStates' });
    dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: userId, isLoggedIn: true }));
  };
  const restored = async () => {
    void dispatch(restoreVoiceNote());
    await vi.advanceTimersByTimeAsync(500);
    return voice();
  };
  signIn(7);
  await start();
  await vi.advanceTimersByTimeAsync(1000);
  // Sets the clock back an hour. The duration must still come to 2000 ms, because it is measured
  // with `performance.now()`.
  vi.setSystemTime(Date.now() - 3_600_000);
  await vi.advanceTimersByTimeAsync(1000);
  // Only 2000 ms have been recorded, less than the 3000 ms between periodic saves, so the note
  // found later was stored by the session-end handler.
  endSession();
  await vi.advanceTimersByTimeAsync(500);
  signIn(8);
  expect((await restored()).phase).toBe('idle');
  signIn(7);
  expect(await restored()).toMatchObject({ phase: 'recorded', durationMs: 2000, chatId: 'G5', roomId: 5 });

  // The voice note reaches the server, but the session ends before the response.
  const messageCreated = vi.fn(() => ({ type: 'shown' }));
  vi.spyOn(lateBound, 'getTarnisRealtimeActions').mockReturnValue({ messageCreated } as never);
  const list = vi.spyOn(chatService, 'listMessages').mockResolvedValue({ messages: [] } as never);
  const send = vi.spyOn(service, 'sendVoiceNote').mockReset();
  send.mockReturnValue(new Promise(() => {}) as never);
  void dispatch(sendVoiceNoteAsync());
  await vi.advanceTimersByTimeAsync(500);
  // The search for a posted note compares attachment sizes with the audio, so the listed message
  // must have exactly this size.
  const size = send.mock.lastCall?.[2].audio.size;
  const own = { id: 9, user_id: 7, created_at: new Date().toISOString(), attachments: [{ byte_size: size }] };
  list.mockResolvedValue({ messages: [own] } as never);
  endSession();
  signIn(7);
  expect((await restored()).phase).toBe('recorded');
  // The restored note has a higher `generation` and thus another key, so the stored `sentAfter`
  // has to tell `postOrFind` that it was tried before. `send` keeps its single call.
  expect(await dispatch(sendVoiceNoteAsync())).toBe(true);
  expect(send).toHaveBeenCalledTimes(1);
  expect((await restored()).phase).toBe('idle');
});

it('sends a voice note only once if the response is lost', async () => {
  const messageCreated = vi.fn(() => ({ type: 'shown' }));
  vi.spyOn(lateBound, 'getTarnisRealtimeActions').mockReturnValue({ messageCreated } as never);
  // One second of audio is 5 bytes here: 4 chunks from the timer and 1 from `stop`.
  const own = { id: 9, user_id: 7, created_at: new Date().toISOString(), attachments: [{ byte_size: 5 }] };
  const list = vi.spyOn(chatService, 'listMessages').mockResolvedValue({ messages: [own] } as never);
  const send = vi.spyOn(service, 'sendVoiceNote').mockReset().mockRejectedValue(new TypeError('Failed to fetch'));
  await start();
  await vi.advanceTimersByTimeAsync(1000);
  await dispatch(stopVoiceNoteAsync());
  const sending = dispatch(sendVoiceNoteAsync());
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await sending).toBe(true);
  expect([send.mock.calls.length, list.mock.calls.length, voice().phase]).toEqual([1, 1, 'idle']);
  expect(messageCreated).toHaveBeenCalledWith({ roomId: 5, message: own });
});

it('keeps a voice note that could not be sent, so that the user can send it again', async () => {
  const messageCreated = vi.fn(() => ({ type: 'shown' }));
  vi.spyOn(lateBound, 'getTarnisRealtimeActions').mockReturnValue({ messageCreated } as never);
  vi.spyOn(chatService, 'listMessages').mockResolvedValue({ messages: [] } as never);
  // Three answers in turn: an empty one leads to the general error text, a refusal shows the
  // server's own message, and the last one succeeds.
  const send = vi.spyOn(service, 'sendVoiceNote').mockResolvedValueOnce(undefined as never);
  send.mockRejectedValueOnce({ status: 422, error: { message: 'Too long.' } });
  send.mockResolvedValueOnce({ message: { id: 9 } });
  await start();
  await vi.advanceTimersByTimeAsync(1000);
  await dispatch(stopVoiceNoteAsync());
  for (const error of ["The voice note couldn't be sent. Please try again.", 'Too long.']) {
    const sending = dispatch(sendVoiceNoteAsync());
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await sending).toBe(false);
    expect(voice()).toMatchObject({ phase: 'recorded', error });
  }
  expect(await dispatch(sendVoiceNoteAsync({ parentMessageId: 8 }))).toBe(true);
  expect(voice().phase).toBe('idle');
  const audio = send.mock.calls.map(([, , note]) => note.audio);
  // A Set compares Blobs by identity, so a size of 1 means that the retries sent the same Blob
  // object.
  expect(new Set(audio).size).toBe(1);
  expect(audio[0]?.type).toBe('audio/mp4');
  expect(send.mock.lastCall).toMatchObject(['t', 5, { durationMs: 1000, parentMessageId: 8 }]);
  expect(messageCreated).toHaveBeenCalledWith({ roomId: 5, message: { id: 9 } });
});

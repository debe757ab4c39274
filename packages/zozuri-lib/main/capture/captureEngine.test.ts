/*
 * Tests whole captures through the service, with fake transcription engines, a fake Electron and,
 * for macOS, real child programs. Samples are sent as page messages, and the fakes and host
 * callbacks write to one shared list, so a single comparison checks both content and order. The
 * options given to the fake engines are kept, which lets a test trigger a fallback or a failure
 * itself. State is renewed before each test, and the capture is stopped after it, because the
 * message listeners are shared.
 */
import { chmodSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ipcMain } from 'electron';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { zozuriChannels as channels } from '../../../../common/zozuri/zozuriChannels';
import type { TranscriptEvent } from '../../../../common/zozuri/zozuriRecords';
import type { CloudEngineOptions } from '../engines/cloud/createCloudEngine';
import type { WhisperEngineOptions } from '../engines/createWhisperEngine';
import { getSidecarPaths, type SidecarPaths } from '../getSidecarPaths';
import type { CaptureEngineOptions } from './captureOptions';
import { createDeepgramService } from './createDeepgramService';

vi.mock('../getSidecarPaths', () => ({ getSidecarPaths: vi.fn() }));
vi.mock('electron', async () => ({
  ...(await import('../../../../main/testing/fakeElectron')),
  desktopCapturer: { getSources: async () => [] },
  systemPreferences: { getMediaAccessStatus: () => 'granted' },
}));

const quiet = { info() {}, warn() {}, error() {} };
/** Function calls to the fake transcription engines and to the host, in order. */
let happened: string[];
let heard: TranscriptEvent[];
let local: WhisperEngineOptions;
let cloud: CloudEngineOptions;
/**
 * The fake engines wait for this in `start`. A pending promise would hold a start back, and a
 * rejected one makes it fail.
 */
let mayStart: Promise<void>;
let service: ReturnType<typeof createDeepgramService>;

function fakeEngine(name: string) {
  let isActive = false;
  return {
    async start() {
      isActive = true;
      happened.push(`${name} starts`);
      // The engine already counts as active and is in the list before this wait, so a failed start
      // still leaves "starts" in the list.
      await mayStart;
    },
    feedAudio(source: string, sound: Uint8Array) {
      happened.push(`${name} ${source} ${sound.join(' ')}`);
      return true;
    },
    async stop() {
      isActive = false;
      happened.push(`${name} stops`);
    },
    isActive: () => isActive,
  };
}

function createService(options: CaptureEngineOptions = {}) {
  service = createDeepgramService({
    log: quiet,
    platform: 'linux',
    resolveWhisperModel: async () => 'model',
    onTranscript: (event) => heard.push(event),
    onTranscriptionUnavailable: ({ reason }) => happened.push(reason),
    onEngineChange: ({ engine, reason }) => happened.push(`now ${engine} ${reason}`),
    onCaptureStop: () => happened.push('stopped itself'),
    _createWhisperEngine: (given = {}) => {
      local = given;
      return fakeEngine('local') as never;
    },
    _createCloudEngine: (given = {}) => {
      cloud = given;
      return fakeEngine('cloud') as never;
    },
    ...options,
  });
  return service;
}

/**
 * Sends 16-bit samples as bytes, low byte first. The sample 300 is 1 × 256 + 44 and therefore
 * shows up as "44 1" in the list.
 */
const hear = (channel: string, ...samples: number[]) => ipcMain.emit(channel, {}, new Int16Array(samples).buffer);
/**
 * Empties the list as it returns it, so the next check sees only what happened since.
 */
const takeHappened = () => happened.splice(0);

beforeEach(() => {
  happened = [];
  heard = [];
  mayStart = Promise.resolve();
  vi.mocked(getSidecarPaths).mockReturnValue({ whisperSidecar: 'speech' } as SidecarPaths);
});
afterEach(() => service.stopCapture());

test('a paused capture transcribes silence instead of its audio, and a stopped one transcribes nothing', async () => {
  const levels: unknown[] = [];
  createService({ onAudioLevel: (level) => levels.push(level) });
  expect(await service.startCapture()).toBe(true);
  hear(channels.microphoneAudio, 16_384);
  service.setPaused(true);
  hear(channels.systemAudio, -8192);
  service.setPaused(false);
  await service.stopCapture();
  hear(channels.microphoneAudio, 1);
  // 16,384 is 64 × 256, hence the bytes "0 64". The sample sent during the pause arrives as two
  // zero bytes, and the one sent after the stop doesn't arrive.
  expect(takeHappened()).toEqual([
    ...['now on_device null', 'local starts', 'local mic 0 64'],
    ...['local system 0 0', 'local stops'],
  ]);
  // Levels are the peak divided by 32,768, so 16,384 gives 0.5 and -8192 gives 0.25. The second
  // one shows that the level is measured from the real sound even during a pause.
  expect(levels).toEqual([
    { source: 'mic', level: 0.5 },
    { source: 'system', level: 0.25 },
  ]);
  expect(ipcMain.listenerCount(channels.microphoneAudio)).toBe(0);
});

test('a capture can be stopped or paused while the app still looks for the speech model', async () => {
  let find = (_path: string) => {};
  createService({
    resolveWhisperModel: () =>
      new Promise((resolve) => {
        // Hands the resolver to the test, which thereby decides when the search for the model
        // ends.
        find = resolve;
      }),
  });
  const stopped = service.startCapture();
  await service.stopCapture();
  find('model');
  // The model arrives after the stop, so the start must return false without having told the host
  // or an engine anything.
  expect([await stopped, happened]).toEqual([false, []]);
  const paused = service.startCapture();
  service.setPaused(true);
  find('model');
  await paused;
  hear(channels.microphoneAudio, 300);
  // Without the pause, the sample 300 would arrive as "44 1". The zeros prove that a pause set
  // before the engine exists is kept.
  expect(takeHappened().at(-1)).toBe('local mic 0 0');
});

test('a capture does not start without a speech model, but starts once a model is installed', async () => {
  let model: string | null = null;
  createService({ resolveWhisperModel: async () => model });
  expect([await service.startCapture(), takeHappened()]).toEqual([false, ['model-missing']]);
  model = 'model';
  expect(await service.startCapture()).toBe(true);
});

const relay = { url: 'wss://acme.example/stream', protocol: 1 };
const viaRelay = { getTranscriptionEngine: () => ({ engine: 'cloud' as const, relay }) };

test('a capture loses no audio while it connects to the relay server, and continues on this computer when the server fails', async () => {
  let giveTicket = (_ticket: string) => {};
  const ticket = new Promise<string>((resolve) => {
    giveTicket = resolve;
  });
  createService({ ...viaRelay, getRelayTicket: () => ticket });
  const started = service.startCapture();
  // Page messages must be received while the ticket is still pending. The sample sent next has no
  // engine yet and has to wait.
  await vi.waitFor(() => expect(ipcMain.listenerCount(channels.microphoneAudio)).toBe(1));
  hear(channels.microphoneAudio, 1);
  giveTicket('ticket');
  await started;
  // The waiting sample is fed right after the engine's start is called, and the host is told about
  // the engine only once that start has settled.
  expect(takeHappened()).toEqual(['cloud starts', 'cloud mic 1 0', 'now cloud null']);
  cloud.onFallback?.('gone');
  // Sent right after the fallback, while the model is still being looked up, so it has to wait for
  // the local engine instead of getting lost.
  hear(channels.microphoneAudio, 2);
  await vi.waitFor(() => expect(happened).toHaveLength(3));
  expect(takeHappened()).toEqual(['now on_device cloud fallback (gone)', 'local starts', 'local mic 2 0']);
});

test('when the relay server fails, the capture continues with a speech model that was installed during the capture', async () => {
  let model: string | null = null;
  createService({ ...viaRelay, getRelayTicket: async () => 'ticket', resolveWhisperModel: async () => model });
  await service.startCapture();
  model = 'model';
  cloud.onFallback?.('gone');
  hear(channels.microphoneAudio, 1);
  await vi.waitFor(() => expect(happened).toContain('local mic 1 0'));
  // The model is looked up again at the fallback, so neither a gap nor a missing model is
  // reported.
  expect([heard, happened.includes('model-missing')]).toEqual([[], false]);
});

test('when the relay server fails and there is no speech model, the transcript has a gap until a model is installed', async () => {
  let model: string | null = null;
  createService({ ...viaRelay, getRelayTicket: async () => 'ticket', resolveWhisperModel: async () => model });
  await service.startCapture();
  cloud.onFallback?.('gone');
  await vi.waitFor(() => expect(happened).toContain('model-missing'));
  // `endAt` is null because the gap is still open: nobody knows yet when transcription will
  // continue.
  expect(heard).toMatchObject([{ gap: true, endAt: null, reason: 'engine' }]);
  expect(await service.startCapture()).toBe(false);
  model = 'model';
  takeHappened();
  // The capture kept running without an engine, so this call only adds the local one. The null
  // reason shows that it is no longer treated as a fallback.
  expect([await service.startCapture(), takeHappened()]).toEqual([true, ['now on_device null', 'local starts']]);
});

test('a failed transcription is reported to the host, which can start it again', async () => {
  createService();
  await service.startCapture();
  takeHappened();
  local.onGiveUp?.();
  expect(takeHappened()).toEqual(['engine-failed']);
  mayStart = Promise.reject(new Error('no memory'));
  expect(await service.startCapture()).toBe(false);
  // Giving up only lost the engine, whereas a failed start ends the capture itself, hence "stopped
  // itself" before the reason.
  expect(takeHappened()).toEqual([...['now on_device null', 'local starts', 'stopped itself', 'engine-failed']]);
  expect(heard).toMatchObject([{ isError: true, text: '⚠ Local transcription failed to start: no memory' }]);
  mayStart = Promise.resolve();
  expect(await service.startCapture()).toBe(true);
});

test('on macOS, native programs record the sound until they end, and then the page takes over again', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'taps-'));
  // Writes a script that the running Node executes through its first line. It must be marked as
  // executable, or it can't be started as a program.
  const program = (name: string, code: string) => {
    writeFileSync(join(folder, name), `#!${process.execPath}\n${code}`);
    chmodSync(join(folder, name), 0o755);
    return join(folder, name);
  };
  const audioTap = program(
    'audio-tap',
    'process.stdout.write(Buffer.from([7, 0, 9])); setTimeout(() => process.exit(2), 300);',
  );
  const micTap = program('mic-tap', 'process.stdout.write(Buffer.from([5, 0])); setInterval(() => {}, 1000);');
  vi.mocked(getSidecarPaths).mockReturnValue({ whisperSidecar: 'speech', audioTap, micTap } as SidecarPaths);
  createService({
    platform: 'darwin',
    onPermissionNeeded: ({ permission, status }) => happened.push(`${permission} ${status}`),
  });
  await service.startCapture();
  await vi.waitFor(() => expect(happened).toContain('local system 7 0'), 10_000);
  // Must be ignored, because the native program has already delivered sound and the same audio
  // would be transcribed twice.
  hear(channels.systemAudio, 1);
  // The fake Electron reports "granted", so the refusal is known only from the exit code and is
  // reported as "refused".
  await vi.waitFor(() => expect(happened).toContain('screen refused'), 10_000);
  hear(channels.systemAudio, 2);
  expect(happened.filter((each) => each.startsWith('local system'))).toEqual(['local system 7 0', 'local system 2 0']);
  for (let chunk = 0; chunk < 100; chunk++) hear(channels.microphoneAudio, 0);
  await vi.waitFor(() => expect(happened).toContain('local mic 5 0'), 10_000);
  // The hundredth silent chunk starts the native program and isn't transcribed itself, which
  // leaves 99.
  expect(happened.filter((each) => each === 'local mic 0 0')).toHaveLength(99);
  // Dropped, since the native microphone has taken over. After the release, the page's next sample
  // counts again.
  hear(channels.microphoneAudio, 3);
  service.releaseNativeMic();
  hear(channels.microphoneAudio, 4);
  expect(takeHappened().at(-1)).toBe('local mic 4 0');
  expect(happened).not.toContain('local mic 3 0');
});

test.each([
  ['restarts the recording of the computer’s sound when only silence has arrived', 0, 1],
  ['does not restart the recording of the computer’s sound while other participants are heard', 300, 0],
])('%s', async (_title, systemSample, restarts) => {
  // Only the date is faked. Real timers keep running, so promises and waits inside the capture
  // still settle.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const info = vi.fn();
  createService({ log: { ...quiet, info } });
  await service.startCapture();
  vi.setSystemTime(Date.now() + 9000);
  hear(channels.systemAudio, systemSample);
  // The microphone is audible throughout, so only the system sample decides: 0 counts as silence
  // and leads to one restart, 300 counts as sound and prevents it.
  for (let chunk = 0; chunk <= 100; chunk++) hear(channels.microphoneAudio, 300);
  const restarted = info.mock.calls.filter(([line]) => line.includes('restarting audio-tap'));
  expect(restarted).toHaveLength(restarts);
});

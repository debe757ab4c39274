// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createDownsampler } from './createDownsampler';
import { installZozuriRenderer } from './installZozuriRenderer';
import { fakeSound } from './testSound';

/**
 * These four variables are replaced before each test, so no test sees the streams, messages or
 * listeners of another.
 */
let sound: ReturnType<typeof fakeSound>;
let sent: Array<[channel: string, payload: unknown]>;
/**
 * Holds one listener for each channel. A second `on` for the same channel would replace the first.
 */
let host: Map<string, (event: unknown, payload?: unknown) => void>;
let installed: ReturnType<typeof installZozuriRenderer>;

/**
 * Keeps the order of sending, so `.at(-1)` on the result is the latest payload of that channel.
 */
const sentOn = (channel: string) => sent.filter(([name]) => name === channel).map(([, payload]) => payload);
const say = (channel: string, payload?: unknown) => host.get(channel)?.({}, payload);
/**
 * Moves the fake clock by nothing, which still lets pending promises continue. Opening a stream
 * takes such steps, so the tests wait here before they look at the result.
 */
const soon = () => vi.advanceTimersByTimeAsync(0);

beforeEach(() => {
  // The fake clock must be in place before the renderer is installed, so that the renderer can't
  // pick up the real timers.
  vi.useFakeTimers();
  sound = fakeSound();
  sent = [];
  host = new Map();
  installed = installZozuriRenderer({
    send: (channel, payload) => sent.push([channel, payload]),
    on: (channel, listener) => host.set(channel, listener),
    off: (channel) => host.delete(channel),
    invoke: async () => undefined,
  });
});

afterEach(() => {
  installed.uninstall();
  // Uninstalling must remove the listener of each channel. Because this is checked here, a
  // listener left behind fails whichever test has just run.
  expect(host.size).toBe(0);
  vi.useRealTimers();
});

test.each([
  [48_000, 1000],
  [44_100, 1000],
  [16_000, 1000],
  [8000, 440],
])('converts audio with %i samples per second to 16,000, without changing the tone', (rate, tone) => {
  const resample = createDownsampler(rate, 16_000);
  const samples: number[] = [];
  // The audio arrives in blocks of 128, and the phase continues from block to block through `start
  // + at`. A resampler that lost its state between two blocks would therefore distort the tone.
  for (let start = 0; start < rate; start += 128)
    samples.push(
      ...resample(
        Float32Array.from({ length: 128 }, (_, at) => 0.5 * Math.sin((2 * Math.PI * tone * (start + at)) / rate)),
      ),
    );
  // The last block can reach past the second. At 8000 samples per second, 63 blocks hold 8064
  // samples, which become about 16,128, so 128 too many is still correct.
  expect(Math.abs(samples.length - 16_000)).toBeLessThan(130);
  const middle = samples.slice(4000, 12_000);
  // The amplitude of 0.5 is 16,384 in 16-bit samples, so the loudest sample divided by that must
  // be close to 1.
  expect(Math.max(...middle) / 16_384).toBeCloseTo(1, 1);
  // Counts the upward crossings of zero, one for each period. The middle part lasts half a second,
  // so 1000 Hz gives about 500 crossings and 440 Hz about 220.
  const crossings = middle.filter((sample, at) => at > 0 && sample >= 0 && (middle[at - 1] ?? 0) < 0).length;
  expect(Math.abs(crossings - tone / 2)).toBeLessThan(2);
});

test('removes a tone that is too high for the new sample rate, because it would be heard as another tone', () => {
  // A rate of 16,000 can carry tones up to 8000 Hz. Without a filter, 11,000 Hz would come out as
  // 5000 Hz (16,000 - 11,000) at nearly full volume.
  const resample = createDownsampler(48_000, 16_000);
  const samples = resample(
    Float32Array.from({ length: 48_000 }, (_, at) => Math.sin((2 * Math.PI * 11_000 * at) / 48_000)),
  );
  expect(Math.max(...samples.slice(100, -100))).toBeLessThan(600);
});

test('a capture that is started twice sends its audio only once, and none after the stop', async () => {
  say('zozuri:start-capture', { workletModuleUrl: null, preferredDeviceId: null });
  // The second start arrives while the first is still waiting for its streams, since nothing is
  // awaited between them.
  say('zozuri:start-capture', {});
  await soon();
  expect([sound.microphones.length, sound.screens.length, installed.isCapturing()]).toEqual([1, 1, true]);
  sound.play('mic', 0.5);
  sound.play('system', 0.25);
  const [mic, system] = ['deepgram:audio-chunk', 'deepgram:system-audio-chunk'].map((channel) => sentOn(channel));
  expect([mic?.length, system?.length]).toEqual([1, 1]);
  // An input of 0.5 corresponds to about 16,384, so the limit of 15,000 leaves a little room for
  // the conversion.
  expect(new Int16Array(mic?.[0] as ArrayBuffer).at(-1)).toBeGreaterThan(15_000);
  expect(sentOn('zozuri:mic-level').at(-1)).toMatchObject({ silent: false, muted: false, deviceLabel: 'Desk' });

  say('zozuri:stop-capture');
  expect([...sound.microphones, ...sound.screens].every((stream) => stream.isStopped())).toBe(true);
  sound.play('mic', 0.5);
  expect(sentOn('deepgram:audio-chunk')).toHaveLength(1);
});

test('if no view shows the volume, reports only whether the microphone is silent', async () => {
  say('zozuri:start-capture', { wantsLevels: false });
  await soon();
  // The start may already have sent levels. Only the messages that the next blocks cause are of
  // interest.
  const before = sentOn('zozuri:mic-level').length;
  for (const level of [0.5, 0.1]) sound.play('mic', level);
  expect(sentOn('zozuri:mic-level')).toHaveLength(before);
  // The change to silence must still be reported without a meter, because it concerns the
  // recording and not the display.
  for (let block = 0; block < 20; block++) sound.play('mic', 0);
  expect(sentOn('zozuri:mic-level').at(-1)).toMatchObject({ silent: true });
});

test('if the user allows the microphone only after the capture was stopped, the microphone is closed at once', async () => {
  // The request for the microphone stays open until `allow` is called, so the stop comes before
  // the stream exists.
  const allow = sound.holdMicrophone();
  say('zozuri:start-capture', {});
  await soon();
  say('zozuri:stop-capture');
  allow();
  await soon();
  expect([sound.microphones[0]?.isStopped(), sound.screens[0]?.isStopped()]).toEqual([true, true]);
  expect(installed.isCapturing()).toBe(false);

  // The same race with the system audio. This second capture opens new streams, hence the index 1.
  const share = sound.holdScreen();
  say('zozuri:start-capture', {});
  await soon();
  say('zozuri:stop-capture');
  share();
  await soon();
  expect([sound.microphones[1]?.isStopped(), sound.screens[1]?.isStopped()]).toEqual([true, true]);
});

test('reports once that the microphone delivers only silence, but not while the microphone is muted', async () => {
  await installed.startCapture();
  for (let block = 0; block < 60; block++) sound.play('mic', 0);
  // Of the 60 silent blocks, the report names 24: it is sent when the count gets there, and the
  // other 36 blocks cause no further report.
  expect(sentOn('zozuri:renderer-mic-silent')).toEqual([
    { silentChunks: 24, contextState: 'running', trackMuted: false, trackState: 'live' },
  ]);
  expect(sentOn('zozuri:mic-level').at(-1)).toMatchObject({ silent: true });
  // Sound ends the first silence. Without it, the missing second report below could just as well
  // come from the rule that a silence is reported once.
  sound.play('mic', 0.1);
  expect(sentOn('zozuri:mic-level').at(-1)).toMatchObject({ silent: false });
  sound.microphones[0]?.mute();
  for (let block = 0; block < 60; block++) sound.play('mic', 0);
  expect(sentOn('zozuri:renderer-mic-silent')).toHaveLength(1);
});

test('if the stored microphone is missing, uses the default until the user chooses another', async () => {
  say('zozuri:start-capture', { preferredDeviceId: 'gone' });
  await soon();
  // `true` asks for any microphone, which means the default one, whereas a chosen device is
  // requested with `exact`.
  expect(sound.microphones[0]?.asked).toBe(true);
  expect(sentOn('zozuri:mic-devices')[0]).toMatchObject({ selectedDeviceId: null, expiredDeviceId: 'gone' });

  say('zozuri:select-mic-device', { deviceId: 'headset' });
  await vi.advanceTimersByTimeAsync(300);
  expect(sound.microphones[0]?.isStopped()).toBe(true);
  expect(sound.microphones[1]?.asked).toEqual({ deviceId: { exact: 'headset' } });
  // Choosing another microphone must leave the system audio alone, so there is still one screen
  // stream.
  expect([sound.microphones.length, sound.screens.length]).toEqual([2, 1]);

  // A system stream that ends by itself is opened again, here within 300 ms.
  sound.screens[0]?.end();
  await vi.advanceTimersByTimeAsync(300);
  expect(sound.screens).toHaveLength(2);
});

test.each(['at the start of the capture', 'while the capture is running'])(
  'if the only microphone is missing %s, it is recorded as soon as the user connects it',
  async (when) => {
    const change = () => navigator.mediaDevices.dispatchEvent(new Event('devicechange'));
    // In the first case no microphone ever opens, so `microphones[0]` is undefined below and `end`
    // is skipped. In the second case it opens and then ends, while a new request is refused.
    if (when.startsWith('at')) sound.refuse('mic');
    await installed.startCapture();
    sound.refuse('mic');
    sound.microphones[0]?.end();
    change();
    await vi.advanceTimersByTimeAsync(1000);
    expect(installed.isCapturing()).toBe(false);
    // Without an argument, this lifts the refusal, as if the microphone had been connected.
    sound.refuse();
    change();
    await vi.advanceTimersByTimeAsync(1000);
    expect(installed.isCapturing()).toBe(true);
    installed.stopCapture();
    // After a stop by the user, a newly connected device must not start the recording again.
    change();
    await vi.advanceTimersByTimeAsync(1000);
    expect(installed.isCapturing()).toBe(false);
  },
);

test('if the microphone cannot be opened, reports this and still records the other participants', async () => {
  sound.refuse('mic');
  await installed.startCapture();
  expect(sentOn('zozuri:mic-level').at(-1)).toMatchObject({ error: true, deviceLabel: '' });
  sound.play('system', 0.5);
  expect(sentOn('deepgram:system-audio-chunk')).toHaveLength(1);
  installed.stopCapture();
  sound.refuse('system');
  await installed.startCapture();
  // The count covers both starts: one request each. The refused one is then tried once more within
  // ten seconds, which makes three.
  expect(sound.asked.system).toBe(2);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(sound.asked.system).toBe(3);
});

test('after the stop, nothing is recorded, even if the capture was started twice while its audio broke off', async () => {
  await installed.startCapture();
  for (const index of [0, 1]) {
    sound.screens[index]?.end();
    sound.microphones[index]?.end();
    // Starts again before the clock moves, so a reopening planned for the ended streams is still
    // pending. It must not open a third pair beside the new one.
    if (index === 0) await installed.startCapture();
  }
  expect([sound.microphones.length, sound.screens.length]).toEqual([2, 2]);
  installed.stopCapture();
  // Long enough for a reopening that was planned before the stop to show itself.
  await vi.advanceTimersByTimeAsync(10_000);
  expect([...sound.microphones, ...sound.screens].every((stream) => stream.isStopped())).toBe(true);
});

test('still records when the audio worklet never loads', async () => {
  sound.hangWorklet();
  // Not awaited here: the start can only finish once the fake clock has moved, so an `await` on
  // this line would block the test.
  const started = installed.startCapture({ workletModuleUrl: 'file:///x.js' });
  await vi.advanceTimersByTimeAsync(3000);
  await vi.advanceTimersByTimeAsync(3000);
  await started;
  sound.play('mic', 0.5);
  expect(sentOn('deepgram:audio-chunk')).toHaveLength(1);
});

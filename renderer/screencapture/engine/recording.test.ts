// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { Blob as PlainBlob } from 'node:buffer';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { videoBitrate } from '../../../common/recordingFormat';
import { platform } from '../../foundation/platform/platform';
import { settle } from '../../foundation/testing/settle';
import { fakeMedia } from '../testMedia';
import { sourceRectangle } from './composeScreen';
import { outputDimensions } from './outputDimensions';
import { RecordingClock } from './RecordingClock';
import type { RecordingOptions } from './RecordingOptions';
import { type RecordedVideo, RecordingRun } from './RecordingRun';
import { ownRecordings } from './RecordingWriter';
import { recoverRecordings } from './recoverRecordings';
import * as unsavedRecordings from './unsavedRecordings';
import { withDuration } from './withDuration';

const screen: RecordingOptions = { mode: 'screen', screenSourceId: 'screen:1:0' };

/**
 * Starts a recording with fake devices. `ended` is returned inside an object, because an async
 * function that returned the promise itself would wait for the end of the recording.
 */
async function record(options: RecordingOptions = screen, fake = fakeMedia()) {
  let end = (_video: RecordedVideo | null) => {};
  // The promise's callback runs immediately, so `end` is already the real resolver when it is
  // passed to the run.
  const ended = new Promise<RecordedVideo | null>((resolve) => {
    end = resolve;
  });
  const run = new RecordingRun(options, fake.media, end);
  await run.start();
  const [recorder] = fake.recorders;
  if (!recorder) throw new Error('nothing records');
  return { run, recorder, ended, ...fake };
}

beforeEach(async () => {
  // The test database can store only `PlainBlob`, so this class replaces `Blob`.
  vi.stubGlobal('Blob', PlainBlob);
  // The database outlives a single test, so recordings left by one test would be found by the
  // next.
  for (const { id } of await unsavedRecordings.listUnsavedRecordings())
    await unsavedRecordings.deleteStoredRecording(id);
});

describe('recording the screen or the camera', () => {
  it('returns a single video at the end of a recording, and releases the screen and the microphone', async () => {
    const { run, recorder, ended, streams } = await record({ ...screen, microphoneDeviceId: 'default' });
    recorder.write('one');
    recorder.write('two');
    run.stop();
    const video = await ended;
    // The test itself writes only `one` and `two`. The `end` arrives when the recorder stops, so
    // this also checks that the last data isn't cut off.
    expect([await video?.blob.text(), video?.blob.type]).toEqual(['onetwoend', 'video/webm; codecs=vp9,opus']);
    expect(streams.flatMap(({ tracks }) => tracks.map(({ readyState }) => readyState))).toEqual(['ended', 'ended']);
  });

  it.each([
    ['begins when its microphone provides audio', false],
    ['is empty if it was stopped before its microphone provided audio', true],
  ])('a recording with a microphone %s', async (_what, isStopped) => {
    const fake = fakeMedia();
    let hear = () => {};
    // The microphone stays silent until the test calls `hear`, which keeps `start` waiting.
    fake.media.awaitFrame = () =>
      new Promise((resolve) => {
        hear = resolve;
      });
    const onEnd = vi.fn();
    const run = new RecordingRun({ ...screen, microphoneDeviceId: 'default' }, fake.media, onEnd);
    const started = run.start();
    await settle();
    // The gains of the sources are 1 from the beginning, so the lowest value is that of the gate:
    // 0 while the mix is muted, 1 once it is open.
    const quietest = () => Math.min(...fake.gains.map(({ value }) => value));
    expect([fake.recorders[0]?.state, quietest()]).toEqual(['paused', 0]);
    if (isStopped) {
      // Data that arrives before the recording has begun must not reach the database, or an empty
      // recording would be offered after a crash.
      fake.recorders[0]?.write('a scrap');
      await settle();
      expect(await unsavedRecordings.listUnsavedRecordings()).toEqual([]);
      run.stop();
    } else hear();
    // In the stopped case, `hear` is never called, so `start` can only return because `stop` ends
    // the wait.
    await started;
    expect([fake.recorders[0]?.state, quietest()]).toEqual(isStopped ? ['inactive', 0] : ['recording', 1]);
    run.stop();
    await settle();
    // The stopped recording has now been stopped twice, but the list has one entry, so `onEnd`
    // must be called just once.
    expect(onEnd.mock.calls.map(([video]) => video.blob.size > 0)).toEqual([!isStopped]);
    expect(await unsavedRecordings.listUnsavedRecordings()).toHaveLength(isStopped ? 0 : 1);
  });

  it('writes a recording to disk while it runs, so that it can be saved after a crash', async () => {
    const { recorder } = await record();
    recorder.write('before the crash');
    await settle();
    const handOver = vi.fn((_video: Blob) => 'blob:film');
    vi.stubGlobal('URL', Object.assign(URL, { createObjectURL: handOver, revokeObjectURL() {} }));
    vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue();
    const stage = vi.spyOn(platform.screencapture, 'stagedVideo').mockResolvedValue(null);
    const save = vi.spyOn(platform.screencapture, 'saveVideoToDefaultPath').mockResolvedValue({ savedPath: '/a.webm' });
    await recoverRecordings();
    // The recording still belongs to the running page, so recovery must leave it alone.
    expect(stage).not.toHaveBeenCalled();

    // Forgetting the page's own recordings has the same effect as a restart after a crash. Staging
    // still returns null here, so the recording must stay in the database.
    ownRecordings.clear();
    await recoverRecordings();
    expect(await unsavedRecordings.listUnsavedRecordings()).toHaveLength(1);
    // With `isLeft`, the answer is null, because no earlier attempt has left a staged file. The
    // other call then provides the path from which the video is saved.
    stage.mockImplementation(async ({ isLeft }) => (isLeft ? null : { path: '/staged.webm' }));
    await recoverRecordings();
    expect(await handOver.mock.lastCall?.[0].text()).toBe('before the crash');
    expect(save.mock.lastCall?.[0]).toMatchObject({ sourcePath: '/staged.webm', format: 'webm' });
    expect(await unsavedRecordings.listUnsavedRecordings()).toEqual([]);
  });

  it('after a crash, saves a recording only for the user who made it, and only once', async () => {
    await unsavedRecordings.keepRecording('a', 'video/webm', 'acme.example|8');
    await unsavedRecordings.saveChunk('a', 0, new Blob(['film']), 900);
    expect(await unsavedRecordings.listUnsavedRecordings('acme.example|7')).toEqual([]);
    const [found] = await unsavedRecordings.listUnsavedRecordings('acme.example|8');
    const stage = vi.spyOn(platform.screencapture, 'stagedVideo').mockResolvedValue({ path: '/staged.webm' });
    const save = vi.spyOn(platform.screencapture, 'saveVideoToDefaultPath');
    // Stores the recording again without an owner, so that `recoverRecordings` finds it in this
    // test.
    await unsavedRecordings.keepRecording('a', 'video/webm');
    await recoverRecordings();
    expect([found?.id, save.mock.calls.length]).toEqual(['a', 0]);
    // The mock reports a staged file at the first question, which means that an earlier attempt
    // got that far. The video is therefore not saved a second time, and only the stored copy is
    // deleted.
    expect(stage).toHaveBeenCalledExactlyOnceWith({ name: 'staged-a.webm', isLeft: true });
    expect(await unsavedRecordings.listUnsavedRecordings('acme.example|8')).toEqual([]);
  });

  it('writes the length into a recording that was interrupted by a crash', async () => {
    await unsavedRecordings.keepRecording('a', 'video/webm; codecs=vp9');
    const head = new Uint8Array([0x1a, 0x45, 0x15, 0x49, 0xa9, 0x66, 0x80]);
    await unsavedRecordings.saveChunk('a', 0, new Blob([head]), 900);
    await unsavedRecordings.saveChunk('a', 1, new Blob(['film']), 1500);
    const [found] = await unsavedRecordings.listUnsavedRecordings();
    // 1500 is the time saved with the last chunk. The content has no cluster from which a length
    // could be read, so this time is used.
    const whole = await withDuration(new Blob([head, 'film'], { type: 'video/webm' }), 1500);
    expect(await found?.video.arrayBuffer()).toEqual(await whole.arrayBuffer());
    // The 4 bytes are the text `film`, and the 11 are the inserted length: 3 bytes that introduce
    // it and a number of 8 bytes.
    expect(whole.size).toBe(head.length + 4 + 11);
  });

  it('ends a recording without losing anything when the disk is full', async () => {
    const onDiskFull = vi.fn();
    const { recorder, ended } = await record({ ...screen, onDiskFull });
    recorder.write('one');
    // Waits until the first chunk is stored, so that the rejection below hits the second one.
    await settle();
    vi.spyOn(unsavedRecordings, 'saveChunk').mockRejectedValueOnce(
      new DOMException('Failed to write blobs (IOError)', 'DataError'),
    );
    recorder.write('two');
    // Nothing calls `stop` here: the failed write itself ends the recording. The chunk that
    // couldn't be stored must still be in the video.
    expect(await (await ended)?.blob.text()).toBe('onetwoend');
    expect(onDiskFull).toHaveBeenCalledOnce();
  });

  it('returns the complete recording even if the browser has closed the database', async () => {
    const { saveChunk } = unsavedRecordings;
    // Stores the chunk properly but returns a blob with different content. The expected text can
    // therefore only come from somewhere other than the returned blob.
    vi.spyOn(unsavedRecordings, 'saveChunk').mockImplementation(async (...chunk) => {
      await saveChunk(...chunk);
      return new Blob(['unreadable']);
    });
    const { run, recorder, ended } = await record();
    recorder.write('one');
    await settle();
    run.stop();
    expect(await (await unsavedRecordings.readVideo((await ended)?.blob as Blob)).text()).toBe('oneend');
  });

  it('continues a recording when the microphone is lost, but ends it when the screen is lost', async () => {
    const onSourceLost = vi.fn();
    const { recorder, ended, streams } = await record({ ...screen, microphoneDeviceId: 'm', onSourceLost });
    // The microphone is opened before the screen, so its stream comes first.
    const [microphone, video] = streams.flatMap(({ tracks }) => tracks);
    microphone?.lose();
    expect(recorder.state).toBe('recording');
    video?.lose();
    expect(await ended).not.toBeNull();
    expect(onSourceLost.mock.calls).toEqual([['microphone'], ['video']]);
  });

  it('deletes a recording when the user discards it', async () => {
    const { run, recorder, ended } = await record();
    recorder.write('one');
    run.stop(true);
    expect(await ended).toBeNull();
    // The database is cleared asynchronously, so the test lets pending work finish before it
    // looks.
    await settle();
    expect(await unsavedRecordings.listUnsavedRecordings()).toEqual([]);
  });

  it('closes opened devices when a recording can’t start', async () => {
    const fake = fakeMedia();
    // The missing screen ID is noticed only after the microphone has been opened, so there is a
    // stream that has to be closed.
    const run = new RecordingRun({ mode: 'screen', microphoneDeviceId: 'm' }, fake.media, () => {});
    await expect(run.start()).rejects.toThrow('No screen source ID provided');
    expect(fake.streams[0]?.tracks[0]?.readyState).toBe('ended');
    fake.openStream.mockRejectedValueOnce(new Error('busy'));
    await expect(run.start()).rejects.toThrow('Could not open the selected microphone.');
  });

  it('uses another camera if the selected one is missing', async () => {
    const fake = fakeMedia();
    fake.openStream.mockRejectedValueOnce(new Error('gone'));
    const { run } = await record({ mode: 'camera', cameraDeviceId: 'old' }, fake);
    // The first request insists on the selected camera. After it fails, the second one leaves out
    // the ID, so that any camera will do.
    expect(fake.openStream.mock.calls.map(([{ video }]) => video)).toEqual([
      { deviceId: { exact: 'old' }, height: { ideal: 1080 } },
      { height: { ideal: 1080 } },
    ]);
    run.stop();
  });
});

// In the second case, the box is three times as large, but the scale is limited to 1. In the
// third, there is no box and only the rounding to even numbers remains: 1001 / 2 = 500.5 becomes
// 501, which gives 1002.
it.each([
  [
    { width: 2560, height: 1600 },
    { width: 1920, height: 1080 },
    { width: 1728, height: 1080 },
  ],
  [
    { width: 1280, height: 720 },
    { width: 3840, height: 2160 },
    { width: 1280, height: 720 },
  ],
  [{ width: 1001, height: 501 }, undefined, { width: 1002, height: 502 }],
])('scales a video of the size %o to fit into %o: %o', (source, box, size) =>
  expect(outputDimensions(source, box)).toEqual(size),
);

it('calculates the cropped area and the bitrate of a recording', () => {
  const cropRect = { x: 10.4, y: 3, width: 301.5, height: 201 };
  // 10.4 * 2 = 20.8 becomes 21, which may be odd, because `composeScreen` makes the position even
  // later. The width must be even already, so 603 becomes 602.
  expect(sourceRectangle({}, { cropRect, screenScaleFactor: 2 })).toEqual({ x: 21, y: 6, width: 602, height: 402 });
  // The middle value equals 0.12 bits per pixel: 1920 * 1080 * 30 * 0.12. At that rate, the small
  // video would get 1,105,920 and the large one 238,878,720, so the other two values show the
  // lower and the upper limit.
  expect([videoBitrate(640, 480, 30), videoBitrate(1920, 1080, 30), videoBitrate(7680, 4320, 60)]).toEqual([
    2_500_000, 7_464_960, 40_000_000,
  ]);
});

/** Returns the bytes of a WebM cluster with one frame, as the recorder writes them. */
const cluster = (beginsAt: number, frameAt: number) => [
  ...[0x1f, 0x43, 0xb6, 0x75, 0x01, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff],
  ...[0xe7, 0x82, beginsAt >> 8, beginsAt & 0xff],
  ...[0xa3, 0x85, 0x81, frameAt >> 8, frameAt & 0xff, 0x80, 0],
];

// The last frame begins at 1000 + 600 = 1600 ms, and one frame at 30 frames per second is added
// for its duration. In the third case, the last cluster lacks the final byte of its only frame, so
// the search continues in the cluster before it.
it.each([
  ['the time for which it was recorded', [...new TextEncoder().encode('film')], 1500],
  [
    'the time of its last frame, if it continued while its recorder was paused',
    [...cluster(0, 900), ...cluster(1000, 600)],
    1600 + 1000 / 30,
  ],
  [
    'the time of its last complete frame, if a crash interrupted the next one',
    [...cluster(0, 900), ...cluster(1000, 600), ...cluster(2000, 0).slice(0, -1)],
    1600 + 1000 / 30,
  ],
])('writes the length into a finished video: %s', async (_which, content, lengthMs) => {
  const head = [0x1a, 0x45, 0x15, 0x49, 0xa9, 0x66, 0x82, 7, 8];
  const type = 'video/webm; codecs=vp9';
  const video = await withDuration(new Blob([new Uint8Array([...head, ...content])], { type }), 1500);
  const bytes = new Uint8Array(await video.arrayBuffer());
  const length = new Uint8Array(8);
  new DataView(length.buffer).setFloat64(0, lengthMs);
  // The length is inserted directly after the size byte at the end of the first 7 bytes, and that
  // size grows by the 11 new bytes. Everything behind it moves but stays the same.
  expect([...bytes]).toEqual([...head.slice(0, 6), 0x82 + 11, 7, 8, 0x44, 0x89, 0x88, ...length, ...content]);
});

it('does not count pauses in the length of a recording', () => {
  let now = 0;
  const time = new RecordingClock(() => now);
  // The steps run at 1000, 2000, 3000 and 4000 ms. The second pause changes nothing, so the clock
  // counts 0 to 1000 and 3000 to 4000, which is 2000 ms of the 9000 that have passed.
  for (const step of [() => time.pause(), () => time.pause(), () => time.resume(), () => time.pause()]) {
    now += 1000;
    step();
  }
  now += 5000;
  expect([time.elapsedMs(), time.recordedMs()]).toEqual([9000, 2000]);
});

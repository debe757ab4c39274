/*
 * Checks how recordings are trimmed, using real ffmpeg runs for the media and plain data for the
 * planning. The media tests generate a recording whose picture and sound change at known seconds,
 * trim it, then let ffmpeg's detection filters or a frame comparison measure the result. The
 * planning tests replace access to a file with small functions that return key frame or packet
 * times, so they need no media. The command `ffmpeg` must be on the path, with the VP9, Opus,
 * H.264 and AAC encoders.
 */
import { execFile } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { app } from '../../testing/fakeElectron';
import { temporaryFolder } from '../../testing/temporaryFolder';
import { planAudio } from './audioPlan';
import { readReport, visibleFrameAt } from './probeMedia';
import { findKeyframes, planSegment, reencodeBitrate } from './trimPlan';
import { toleranceFor, trimService } from './trimService';
import { toConcatList } from './writeClip';

// Vitest moves this call above the imports, so the trimming code also gets the fake. The fake is
// the same module as the imported `app`, which is why setting `app.userData` below affects the
// code under test.
vi.mock('electron', () => import('../../testing/fakeElectron'));

const run = promisify(execFile);

/** Creates a recording that is black and silent in even seconds, and white with a tone in odd ones. */
async function record(path: string, encoder: string[]): Promise<void> {
  // The brightness is 16 (black) when the second is even and 16 + 219 = 235 (white) when it is
  // odd. The constant 128 for both colour channels keeps the picture grey.
  const video = "nullsrc=s=160x90:r=25,geq=lum='16+219*mod(floor(T),2)':cb=128:cr=128";
  const sound = "aevalsrc='0.5*sin(880*PI*t)*mod(floor(t),2)':s=48000";
  // Both generators run without end, so `-t 12` is what makes ffmpeg stop. It follows the inputs
  // and therefore limits the output.
  const inputs = ['-f', 'lavfi', '-i', video, '-f', 'lavfi', '-i', sound, '-t', '12'];
  await run('ffmpeg', ['-loglevel', 'error', '-y', ...inputs, ...encoder, path]);
}

/**
 * At 25 frames per second, `-g 60` allows at most 2.4 seconds between key frames. With
 * `mpdecimate`, far fewer frames are encoded, so key frames can be much further apart in time.
 */
const vp9 = [
  '-c:v',
  'libvpx-vp9',
  '-deadline',
  'realtime',
  '-cpu-used',
  '8',
  '-g',
  '60',
  '-c:a',
  'libopus',
  '-live',
  '1',
];

/** Returns the times at which the video turns black and the sound turns silent. */
async function darkAndSilent(path: string): Promise<{ dark: number[]; silent: number[] }> {
  const filters = ['-vf', 'blackdetect=d=0.2', '-af', 'silencedetect=n=-30dB:d=0.2'];
  // The filters write what they find to stderr, and the `null` format discards the decoded media.
  const { stderr } = await run('ffmpeg', ['-hide_banner', '-i', path, ...filters, '-f', 'null', '-']);
  const times = (mark: RegExp) => [...stderr.matchAll(mark)].map(([, time]) => Number(time));
  return { dark: times(/black_start:\s*([\d.]+)/g), silent: times(/silence_start: (-?[\d.]+)/g) };
}

describe('trimming a recording', () => {
  let folder = '';
  beforeEach(() => {
    folder = temporaryFolder();
    app.userData = folder;
  });
  const captures = () => readdirSync(join(folder, 'Dadizi'));

  test.each([
    ['many frames a second', vp9],
    ['frames only when the screen changes', ['-vf', 'mpdecimate', ...vp9]],
  ])(
    'trimming a recording with %s keeps the order of the ranges, with sound and video in sync',
    async (_what, encoder) => {
      const sourcePath = join(folder, "Ann's film.webm");
      await record(sourcePath, encoder);
      // The later range comes first, so sorting the ranges would change the result. Both ranges
      // begin in a white second, so each black turn comes from inside a range and not from a cut.
      const segments = [
        { start: 7.5, end: 11 },
        { start: 1.3, end: 5.5 },
      ];
      const { savedPath } = await trimService({ sourcePath, segments, filenameTemplate: 'video' });
      expect(captures()).toEqual([expect.stringMatching(/^Video-[\d-]+\.webm$/)]);
      const { dark, silent } = await darkAndSilent(savedPath ?? '');
      // Seconds at which the new video turns black. At these times, it shows the seconds 8, 10, 2 and 4 of the original
      // recording.
      const expected = [0.5, 2.5, 4.2, 6.2];
      // The first range lasts 3.5 seconds. Second 8 thus appears at 8 - 7.5 = 0.5, and second 2 at
      // 3.5 + (2 - 1.3) = 4.2.
      for (const turns of [dark, silent]) {
        // Without this check, a missing turn would go unnoticed, because the loop visits only the
        // turns that were found.
        expect(turns).toHaveLength(expected.length);
        for (const [index, turn] of turns.entries()) expect(Math.abs(turn - (expected[index] ?? 0))).toBeLessThan(0.06);
      }
    },
  );

  test('a part that is cut exactly where the screen changes begins with the new image', async () => {
    const path = join(folder, 'film.webm');
    await record(path, ['-vf', 'mpdecimate', ...vp9, '-an']);
    const source = { path, folder, startSec: 0 };
    expect(await visibleFrameAt(source, 0, 3)).toBe(3);
    // `mpdecimate` dropped the repeated frames, so the white frame from second 1 ends at 2 and the
    // black one from 2 is still visible at 2.9.
    expect(await visibleFrameAt(source, 0, 2.9)).toBe(2);
  });

  test('the first frame of a trimmed video is sharp, even if the recording has no fixed frame rate', async () => {
    const sourcePath = join(folder, 'film.webm');
    const video = "testsrc2=s=1280x720:r=30,settb=1/1000,setpts='33*N+9*random(1)'";
    const timing = '-t 4 -fps_mode passthrough -enc_time_base 1:1000'.split(' ');
    // Four seconds hold fewer than 300 frames, so `-g 300` forces no second key frame, and the cut
    // at 1.5 falls between key frames.
    const encoder = '-c:v libvpx-vp9 -b:v 4M -deadline realtime -cpu-used 8 -g 300 -live 1'.split(' ');
    await run('ffmpeg', ['-loglevel', 'error', '-y', '-f', 'lavfi', '-i', video, ...timing, ...encoder, sourcePath]);
    const segments = [{ start: 1.5, end: 3 }];
    const { savedPath } = await trimService({ sourcePath, segments, filenameTemplate: '' });
    // `ssim` pairs frames by their timestamps, so both are set to 0.
    const likeness = '[0:v]setpts=0[clip];[1:v]setpts=0[film];[clip][film]ssim';
    // The frame that is visible at 1.5 seconds begins up to 15 milliseconds earlier.
    const inputs = ['-i', savedPath ?? '', '-ss', '1.47', '-i', sourcePath, '-filter_complex', likeness];
    const { stderr } = await run('ffmpeg', ['-hide_banner', ...inputs, '-frames:v', '1', '-f', 'null', '-']);
    expect(Number(/All:([\d.]+)/.exec(stderr)?.[1])).toBeGreaterThan(0.98);
  });

  test('trimming saves no video if the result would be incomplete or can’t be encoded', async () => {
    const sourcePath = join(folder, 'film.mp4');
    await record(sourcePath, ['-c:v', 'libx264', '-preset', 'ultrafast', '-g', '250', '-c:a', 'aac']);
    const trim = (start: number, end: number) =>
      trimService({ sourcePath, segments: [{ start, end }], filenameTemplate: '' });
    expect(await trim(3, 3)).toEqual({ savedPath: null, fallbackReason: 'no-segments' });
    // The `ultrafast` preset adds no key frames at scene changes, so with `-g 250` they are 10
    // seconds apart. A part from 3 to 5 can't be copied.
    expect(await trim(3, 5)).toEqual({ savedPath: null, fallbackReason: 'no-encoder-for-h264' });
    // The recording has only 12 of the 40 seconds.
    expect(await trim(0, 40)).toEqual({ savedPath: null, fallbackReason: 'output-incomplete' });
    expect(captures()).toEqual([]);
    expect((await trim(0, 4)).savedPath).toMatch(/\.mp4$/);
    // In this video, some frames are stored before frames that are shown earlier (B-frames). A copied part would
    // contain frames from after its end.
    await record(sourcePath, ['-c:v', 'libx264', '-preset', 'fast', '-bf', '3', '-b_strategy', '0', '-c:a', 'aac']);
    expect(await trim(0, 4)).toEqual({ savedPath: null, fallbackReason: 'no-encoder-for-h264' });
  });
});

describe('planning the parts of a trimmed video', () => {
  const plan = async (start: number, end: number, keyframes: number[]) => {
    // Imitates a seek: it finds the last key frame at or before the time, or the first one if the
    // time is earlier than that.
    const keyframeAt = async (time: number) => keyframes.findLast((each) => each <= time) ?? keyframes[0] ?? null;
    return planSegment({ start, end }, await findKeyframes({ start, end }, keyframeAt));
  };

  test.each([
    ['at a key frame', [0, 10, [0, 4]], [{ kind: 'copy', inputSeek: 0, duration: 10 }]],
    ['before the first frame', [0, 10, [0.066, 4]], [{ kind: 'copy', inputSeek: 0, duration: 10 }]],
    [
      'between two key frames',
      [5, 12, [4, 8]],
      [
        { kind: 'reencode', inputSeek: 4, outputSeek: 1, duration: 3 },
        { kind: 'copy', inputSeek: 8, duration: 4 },
      ],
    ],
    [
      'and ends between the same two key frames',
      [5, 12, [4, 13]],
      [{ kind: 'reencode', inputSeek: 4, outputSeek: 1, duration: 7 }],
    ],
  ] as const)(
    'when a part begins %s, only the frames that can’t be copied are encoded again',
    async (_case, [start, end, keyframes], steps) => {
      expect(await plan(start, end, [...keyframes])).toEqual(steps);
    },
  );

  test.each([
    [2_000_000, 'opus', 2_475_200],
    [40_000_000, null, 40_000_000],
    [50_000, 'opus', 1_000_000],
    [null, null, 1_000_000],
  ])(
    'when a recording with %s bits/s and %s sound is trimmed, the parts that are encoded again get %s bits/s',
    (containerBitrateBps, audioCodec, bitrate) => {
      const facts = { containerBitrateBps, audioCodec, videoCodec: 'vp9', durationSec: null, startSec: null };
      expect(reencodeBitrate(facts)).toBe(bitrate);
    },
  );
});

test('the sound of a trimmed video is at most half a packet too early or too late', async () => {
  // Packets begin at multiples of 60 ms, and this returns the first one at or after `time`.
  // Subtracting 1e-9 keeps a rounding error from skipping a packet that begins exactly then.
  const packetAt = async (time: number) => Math.ceil((time - 1e-9) / 0.06) * 0.06;
  // One second isn't a whole number of packets, so errors would add up over the 20 ranges if they
  // weren't corrected.
  const segments = Array.from({ length: 20 }, (_, index) => ({ start: index * 3 + 0.01, end: index * 3 + 1.01 }));
  const pieces = await planAudio(segments, packetAt);
  expect(pieces).toHaveLength(20);
  for (const [index, { at, start }] of pieces.entries()) {
    // Each range lasts one second, so range `index` begins at second `index` of the new video. The
    // shift is the piece's offset in the recording minus its offset there.
    const shift = start - (segments[index]?.start ?? 0) - (at - index);
    expect(Math.abs(shift)).toBeLessThan(0.031);
  }
});

test.each([
  [1, 0.5],
  [10, 2],
  [200, 4],
])(
  'a trimmed video that should be %i seconds long may be at most %d seconds too long or too short',
  (planned, tolerance) => {
    expect(toleranceFor(planned)).toBe(tolerance);
  },
);

test('reads the properties of a recording from ffmpeg’s report, and returns null for missing ones', () => {
  const report = `
    Duration: 01:02:03.50, start: -0.007000, bitrate: 2000 kb/s
    Stream #0:0(eng): Video: VP9 (Profile 0), yuv420p
    Stream #0:1: Audio: opus, 48000 Hz`;
  // 1 × 3600 + 2 × 60 + 3.5 = 3723.5 seconds, and 2000 kb/s are 2,000,000 bits per second.
  const facts = { videoCodec: 'vp9', audioCodec: 'opus', durationSec: 3723.5, containerBitrateBps: 2_000_000 };
  expect(readReport(report)).toEqual({ ...facts, startSec: -0.007 });
  expect(readReport('Duration: N/A, bitrate: N/A').durationSec).toBeNull();
});

test('a quote in a file’s path is escaped in the list of files that ffmpeg joins', () => {
  // A quote can't be escaped inside a quoted string, so the string is closed, an escaped quote
  // follows, and a new string opens.
  expect(toConcatList([{ path: "/a/Ann's.webm", duration: 2 }])).toBe("file '/a/Ann'\\''s.webm'\nduration 2.000000\n");
});

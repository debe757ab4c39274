/*
 * Checks the calculations behind the timeline with small inputs whose results can be worked out by
 * hand: volume peaks, quiet parts, thumbnail counts, the zoomed range and the waveform path. Tests
 * of `computeAudioPeaks` replace the global `OfflineAudioContext` first, usually through
 * `decodeTo`, because jobs of the browser's decoder are answered by that stub. The other tests
 * pass plain numbers and need no setup.
 */
import { expect, it, vi } from 'vitest';
import { bucketPeaks, computeAudioPeaks } from './audioPeaks';
import { thumbnailCount } from './extractThumbnails';
import { findQuietSpans, fitQuietSpansToSegments } from './quietSpans';
import { waveformBars, waveformPath } from './waveformBars';
import { maxZoomSelection, zoomAround, zoomWindow } from './zoomWindow';

/**
 * Replaces the browser's audio decoder by one that always returns `samples`. Like the real decoder, it empties the
 * buffer that it receives.
 */
function decodeTo(samples: number[], duration: number) {
  const decodeAudioData = async (buffer: ArrayBuffer) => {
    // Transferring the buffer detaches it, so its length drops to 0 for whoever still holds it.
    structuredClone(buffer, { transfer: [buffer] });
    return { numberOfChannels: 1, length: samples.length, duration, getChannelData: () => samples };
  };
  vi.stubGlobal(
    'OfflineAudioContext',
    class {
      decodeAudioData = decodeAudioData;
    },
  );
}

it('divides audio samples into parts, and returns the highest volume of each part', () => {
  expect(bucketPeaks([0.1, -0.9, 0.3, 0.2, 0.5], 2)).toEqual([0.9, 0.5]);
  expect(bucketPeaks([0.1, 0.2], 4)).toEqual([0.1, 0.1, 0.2, 0.2]);
  expect([bucketPeaks([], 3), bucketPeaks([1], 0)]).toEqual([[], []]);
});

// Up to 7200 s there are four values per second, but at least 240. 20,000 s would give 80,000, so
// the limit of 36,000 applies.
it.each([
  [10, 240],
  [7200, 28_800],
  [20_000, 36_000],
  [Number.POSITIVE_INFINITY, 240],
])(
  'the waveform of a video of %d s has %d values, and decoding doesn’t empty the buffer with the video',
  async (duration, count) => {
    decodeTo([0.1, -0.5], duration);
    const bytes = new Uint8Array([1, 2, 3]);
    const peaks = await computeAudioPeaks(bytes);
    // The loudest sample, 0.5, is scaled to 1, so 0.1 becomes 0.2. The length of 3 shows that the
    // decoder emptied only a copy.
    expect([peaks?.length, peaks?.[0], peaks?.at(-1), bytes.length]).toEqual([count, 0.2, 1, 3]);
  },
);

it('the waveform of a silent video stays flat, and a video without audio has no waveform', async () => {
  decodeTo([0.005, 0.001], 10);
  expect(await computeAudioPeaks(new Uint8Array(1), 2)).toEqual([0.005, 0.001]);
  decodeTo([], 10);
  expect(await computeAudioPeaks(new Uint8Array(1))).toBeNull();
  vi.stubGlobal('OfflineAudioContext', undefined);
  expect(await computeAudioPeaks(new Uint8Array(1))).toBeNull();
});

it('finds quiet parts that are long enough to be removed', () => {
  // Four peaks per second. The audio is quiet from 40 to 41 s, and from 60 to 60.75 s.
  const peaks = Array.from({ length: 480 }, (_, at) => ((at >= 160 && at < 164) || (at >= 240 && at < 243) ? 0.01 : 1));
  // The second part lasts 0.75 s, but only 0.55 s without the padding of 0.1 s at both ends, which
  // is below the minimum of 0.6 s.
  const [span, ...others] = findQuietSpans(peaks, 120);
  expect([span?.start, span?.end, others.length]).toEqual([expect.closeTo(40.1), expect.closeTo(40.9), 0]);
  // A quiet part that lasts until the end of the video is closed there.
  expect(findQuietSpans([1, 1, 0, 0], 4)).toEqual([{ start: 2.1, end: 3.9 }]);
  expect([findQuietSpans([0, 0.01], 10), findQuietSpans([], 10)]).toEqual([[], []]);
});

it('the timeline shows only quiet parts that the user has not removed yet', () => {
  const segments = [
    { start: 0, end: 2 },
    { start: 5, end: 8 },
  ];
  const quiet = [
    { start: 1, end: 5.5 },
    { start: 7, end: 9 },
  ];
  // The first quiet part also overlaps the second segment, from 5 to 5.5 s, but 0.5 s is too short
  // to keep.
  expect(fitQuietSpansToSegments(quiet, segments)).toEqual([
    { start: 1, end: 2 },
    { start: 7, end: 8 },
  ]);
});

it.each([
  [{ width: 960, height: 48 }, 300, 12],
  [{ width: 0, height: 0 }, 300, 20],
  [{ width: 960, height: 48 }, 6, 6],
  [{ width: 9000, height: 48 }, 300, 60],
  [{ width: 100, height: 48 }, 300, 8],
])('a timeline of the size %j shows a video of %d frames as %d thumbnails', (lane, frames, count) => {
  expect(thumbnailCount(lane, 16 / 9, frames)).toBe(count);
});

it('the timeline shows the whole video, and after a zoom at least one second of it', () => {
  expect(zoomWindow(null, 60)).toEqual({ start: 0, end: 60 });
  expect(zoomWindow({ start: 10, end: 10.2 }, 60)).toEqual({ start: 10, end: 11 });
  // No time is left after a start at 60 s, so the whole video is shown.
  expect(zoomWindow({ start: 60, end: 70 }, 60)).toEqual({ start: 0, end: 60 });
  expect(maxZoomSelection(60)).toBeCloseTo(42.857);
  const around = zoomAround({ start: 30, end: 30.5 }, 60);
  // The half second counts as one second, times 1.4, centered on 30.25 s.
  expect([around.start, around.end]).toEqual([expect.closeTo(29.55), expect.closeTo(30.95)]);
  expect(zoomAround({ start: 0, end: 0.5 }, 60)).toEqual({ start: 0, end: 1.4 });
});

it('the waveform has at most one bar per two pixels, and shows only the visible range', () => {
  const peaks = Array.from({ length: 2000 }, (_, at) => at / 2000);
  expect(waveformBars(peaks, { start: 0, end: 60 }, 60, 600)).toHaveLength(300);
  // These 100 peaks fit into the 300 bars, so they are returned unreduced.
  expect(waveformBars(peaks, { start: 30, end: 33 }, 60, 600)).toEqual(peaks.slice(1000, 1100));
  // Silence still gets a height of 2, centered on 50.
  expect(waveformPath([0, 0.5])).toBe('M0.1 49.0h.8v2.0h-.8zM1.1 25.0h.8v50.0h-.8z');
});

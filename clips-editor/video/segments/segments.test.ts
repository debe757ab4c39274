/*
 * Checks the arithmetic on kept segments: cutting, converting between original and edited time,
 * dragging edges, fitting annotations and formatting times. Most tests share the fixture `cut` and
 * work at the default 30 frames per second. Where a function promises to return the original array
 * if nothing changes, the test uses `toBe`, because `toEqual` would also accept an equal copy.
 */
import { expect, it } from 'vitest';
import {
  type ClipSegment,
  clampSelectionEdge,
  clipAnnotationsToSegments,
  coversWholeClip,
  keepSelection,
  longestKeptSpanInWindow,
  normalizeSegments,
  removedSpans,
  removeSelection,
} from './clipSegments';
import { nextKeptTime, toOutputTime, toSourceTime, toSourceTimeEnd } from './clipTime';
import { type BoundaryRef, boundaryLabel, boundaryLimits, cutBoundaries, moveBoundary } from './cutBoundaries';
import { formatTimecode } from './formatTimecode';

const frame = 1 / 30;
const spans = (...pairs: Array<[number, number]>): ClipSegment[] => pairs.map(([start, end]) => ({ start, end }));
/**
 * Keeps 0–2 s and 5–8 s, so the edited video lasts 5 s and its cut is at 2 s. Tests that pass a
 * duration of 10 also have 8–10 s removed.
 */
const cut = spans([0, 2], [5, 8]);

// The tolerance of 0.05 s applies to the two ends only. A gap of 0.01 s in the middle already
// makes two segments, which never count as the whole video.
it.each([
  [spans([0.04, 9.96]), 10, true],
  [spans([0.06, 10]), 10, false],
  [spans([0, 5], [5.01, 10]), 10, false],
  [[], 10, false],
  [[], 0, true],
])('the segments %j contain the whole video of %d s: %s', (segments, duration, whole) => {
  expect(coversWholeClip(segments, duration)).toBe(whole);
});

// In the last case 0–0.02 s would be left of the first segment. That is less than 1/30 s, so
// normalizing drops it.
it.each<[string, ClipSegment, ClipSegment[]]>([
  ['the middle of a segment, which divides it', { start: 0.5, end: 1 }, spans([0, 0.5], [1, 2], [5, 8])],
  ['the end of a segment and the start of the next one', { start: 1, end: 6 }, spans([0, 1], [6, 8])],
  ['a whole segment', { start: 0, end: 3 }, spans([5, 8])],
  ['a segment except for less than a frame, which is removed too', { start: 0.02, end: 5 }, spans([5, 8])],
])('removes the selected part of the video: %s', (_, selection, rest) => {
  expect(removeSelection(cut, selection)).toEqual(rest);
});

it('returns the original segments if a cut would remove nothing or the whole video', () => {
  expect(removeSelection(cut, { start: 2.5, end: 4 })).toBe(cut);
  // An empty selection splits 0–2 into 0–1 and 1–2. These touch, so normalizing joins them again
  // and the result counts as unchanged.
  expect(removeSelection(cut, { start: 1, end: 1 })).toBe(cut);
  expect(removeSelection(cut, { start: 0, end: 8 })).toBe(cut);
  expect(keepSelection(cut, { start: 1, end: 1.01 })).toBe(cut);
});

it('keeping only the selection restores parts of it that were removed before, and works even for a single frame', () => {
  expect(keepSelection(cut, { start: 1, end: 6 })).toEqual(spans([1, 6]));
  // The end is before the start, so it moves to 4.1 + 1/30. The difference of the two can be
  // rounded to slightly less than a frame, which must still count as one.
  const oneFrame = clampSelectionEdge({ start: 4.1, end: 3 }, 'end', 10);
  expect(keepSelection(cut, oneFrame)).toEqual([oneFrame]);
  // Unsorted on purpose: 1–3, 2–4.5 and 4–6 join into 1–6, while 8–8 has no length and is dropped.
  expect(normalizeSegments(spans([4, 6], [1, 3], [2, 4.5], [8, 8]))).toEqual(spans([1, 6]));
});

it('a selection cannot extend beyond the video or become shorter than a frame', () => {
  expect(clampSelectionEdge({ start: 7, end: 6 }, 'start', 10)).toEqual({ start: 6 - frame, end: 6 });
  expect(clampSelectionEdge({ start: -1, end: 6 }, 'start', 10)).toEqual({ start: 0, end: 6 });
  expect(clampSelectionEdge({ start: 2, end: 12 }, 'end', 10)).toEqual({ start: 2, end: 10 });
});

it.each([
  [1, 1, 1],
  [2, 5, 2],
  [3, 6, 6],
  [10, 8, 8],
  [-1, 0, 0],
])(
  'the time %d s in the edited video becomes %d s in the original at the start of a range, and %d s at its end',
  (time, start, end) => {
    // The results differ only at the cut: 2 s is where the second segment starts (5) and where the
    // first one ends (2).
    expect([toSourceTime(cut, time), toSourceTimeEnd(cut, time)]).toEqual([start, end]);
  },
);

it('playback skips a removed part, and in the edited video, any time in this part becomes the time of the cut', () => {
  expect([1, 3, 6, 9].map((time) => toOutputTime(cut, time))).toEqual([1, 2, 3, 5]);
  // The end of a segment is no longer part of it, so 2 leads on to 5, and 8 has nothing after it.
  expect([1, 2, 6, 8].map((time) => nextKeptTime(cut, time))).toEqual([1, 5, 6, null]);
});

it('each edge of a removed part has a label such as "Cut 1 start", and cannot be moved beyond the next edge', () => {
  expect(removedSpans(cut, 10)).toEqual(spans([2, 5], [8, 10]));
  expect(cutBoundaries(cut, 10).map((edge) => [boundaryLabel(edge), edge.time, edge.ref])).toEqual([
    ['Cut 1 start', 2, { segmentIndex: 0, edge: 'end' }],
    ['Cut 1 end', 5, { segmentIndex: 1, edge: 'start' }],
    ['Clip end', 8, { segmentIndex: 1, edge: 'end' }],
  ]);
  // The removed start of the video counts as cut 1.
  expect(cutBoundaries(spans([1, 2], [5, 10]), 10).map(boundaryLabel)).toEqual([
    'Clip start',
    'Cut 2 start',
    'Cut 2 end',
  ]);
  expect(boundaryLimits(cut, { segmentIndex: 0, edge: 'end' }, 10)).toEqual({ min: frame, max: 5 - frame });
  // There are only two segments, so index 2 has no edge to limit.
  expect(boundaryLimits(cut, { segmentIndex: 2, edge: 'end' }, 10)).toBeNull();
});

it('moves the edge of a segment only within its limits, and returns the original segments if the edge does not move', () => {
  const end: BoundaryRef = { segmentIndex: 0, edge: 'end' };
  expect(moveBoundary(cut, end, 3, 10)).toEqual(spans([0, 3], [5, 8]));
  expect(moveBoundary(cut, end, 7, 10)).toEqual(spans([0, 5 - frame], [5, 8]));
  // A move of less than 1e-9 s counts as none, and NaN is rejected before it can get into a
  // segment.
  for (const time of [2 + 1e-10, Number.NaN]) expect(moveBoundary(cut, end, time, 10)).toBe(cut);
});

it('finds the longest part of the visible range that is not removed', () => {
  expect(longestKeptSpanInWindow(cut, { start: 1, end: 5.5 })).toEqual({ start: 1, end: 2 });
  // Both parts last 2 s. The earlier one wins a tie.
  expect(longestKeptSpanInWindow(spans([0, 2], [3, 5]), { start: 0, end: 9 })).toEqual({ start: 0, end: 2 });
  // Only 0.01 s is visible on either side of the cut, less than a frame.
  expect(longestKeptSpanInWindow(cut, { start: 1.99, end: 5.01 })).toBeNull();
});

it('annotations are shortened if they begin or end in a removed part, and dropped if they are visible only in removed parts', () => {
  const shown = (startTime: number, endTime: number) => ({ id: 'a', startTime, endTime });
  // The first annotation spans the cut and stays 1–6, since only its outer ends are fitted. The
  // second only touches the kept segments at 2 and 5, so it is dropped.
  const fitted = clipAnnotationsToSegments([shown(1, 6), shown(2, 5), shown(3, 7), shown(0, 9)], cut);
  expect(fitted).toEqual([shown(1, 6), shown(5, 7), shown(0, 8)]);
  expect(clipAnnotationsToSegments([shown(1, 6)], [])).toEqual([]);
});

// Frames are rounded down: 59.999 s is frame 29.97, shown as 29 and not carried into the next
// minute.
it.each([
  [1.5, 30, '00:01:15'],
  [59.999, 30, '00:59:29'],
  [3725.2, 30, '1:02:05:06'],
  [-4, 30, '00:00:00'],
  [0.999, 25, '00:00:24'],
  // The sum of 30 frame durations must be a whole second.
  [Array.from({ length: 30 }, () => frame).reduce((sum, step) => sum + step, 0), 30, '00:01:00'],
])('formats %d s at %d frames per second as %s', (seconds, fps, text) => {
  expect(formatTimecode(seconds, fps)).toBe(text);
});

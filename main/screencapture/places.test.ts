/*
 * Checks the arithmetic that limits selections to a screenshot and finds places for bars, the
 * camera window and other side windows. Rectangles are written as x, y, width and height, and
 * `area` turns them into objects. Many of the cases share one display of 1920 by 1080, so the
 * expected numbers can be worked out by hand.
 */
import { expect, test, vi } from 'vitest';
import type { Area } from '../../common/captureRecords';
import { roundedRectangleRows } from '../sideWindows/cutToShape';
import { cameraBubbleBounds } from './camera/cameraBubbleBounds';
import { placeOverlayBar } from './recording/placeOverlayBar';
import { placeRecordingBar } from './recording/placeRecordingBar';
import { placeScrollControlBar } from './scrolling/placeScrollControlBar';
import { clampSelectionToFrame, toFramePixels } from './stills/displayFrames';
import { findFreePosition } from './windows/findFreePosition';

vi.mock('electron', () => import('../testing/fakeElectron'));

type Sides = [x: number, y: number, width: number, height: number];
const area = ([x, y, width, height]: Sides): Area => ({ x, y, width, height });
const display = area([0, 0, 1920, 1080]);

// A negative size means that the selection extends to the left or upwards: x 100 with width -60
// starts at 40. In the last row, the right edge 2000 is cut at 1920, which leaves a width of 20.
test.each<[string, Sides, Sides]>([
  ['inside the frame', [10.5, 10, 9.7, 5], [10, 10, 9, 5]],
  ['that was drawn from right to left', [100, 80, -60, -50], [40, 30, 60, 50]],
  ['that extends over the edge', [1900, -20, 100, 50], [1900, 0, 20, 30]],
])('a selected area %s is limited to whole pixels of the screenshot', (_case, rect, pixels) => {
  expect(clampSelectionToFrame(area(rect), 1920, 1080)).toEqual(area(pixels));
});

test('a selected area that is completely outside the screenshot causes an error', () => {
  expect(() => clampSelectionToFrame(area([2000, 0, 50, 50]), 1920, 1080)).toThrow('outside the captured display');
  expect(() => clampSelectionToFrame(area([0, 0, 5, 5]), 0, 1080)).toThrow('Invalid capture bounds');
});

test('a selected area is converted to pixels of the screenshot, even if width and height are scaled differently', () => {
  const second = area([1920, 100, 1000, 800]);
  const frame = { width: 2000, height: 1200 };
  // The display starts at x 1920, so 2020 is 100 into it, and 100 × 2000 / 1000 gives 200. The
  // vertical factor is 1200 / 800 = 1.5, which turns the height 40 into 60.
  expect(toFramePixels(area([2020, 200, 50, 40]), second, frame)).toEqual(area([200, 150, 100, 60]));
});

// The bar is 480 by 70 and keeps a gap of 12. Below the first region, x is 700 + 300 - 240 = 760
// and y is 200 + 400 + 12 = 612. The second region ends at 1060, so the bar goes above it, at 500
// - 70 - 12 = 418.
test.each<[string, Sides | null, [number, number]]>([
  ['below the region', [700, 200, 600, 400], [760, 612]],
  ['above a region near the bottom', [700, 500, 600, 560], [760, 418]],
  ['to the right of a tall region', [20, 10, 900, 1060], [932, 505]],
  ['at the bottom of the screen if the region fills it', [0, 0, 1920, 1080], [720, 998]],
  ['at the bottom of the screen if there is no region', null, [720, 998]],
])('the controls of a scrolling capture appear %s', (_case, region, [x, y]) => {
  const bar = { width: 480, height: 70 };
  expect(placeScrollControlBar(region && area(region), display, bar)).toEqual({ x, y });
});

// With a gap of 16, the place to the right is 100 + 800 + 16 = 916, and the place to the left is
// 400 - 16 - 64 = 320. In the fourth row, only 20 are free on the right and 40 on the left, too
// little for a width of 64.
test.each<[string, Sides, [number, number]]>([
  ['inside a display that is recorded completely', [0, 0, 1920, 1080], [1840, 16]],
  ['to the right of the region', [100, 100, 800, 600], [916, 100]],
  ['to the left of the region if there is no room on the right', [400, 100, 1520, 600], [320, 100]],
  ['below the region if there is no room beside it', [40, 100, 1860, 600], [40, 716]],
  ['inside the display if there is no room around the region', [40, 100, 1860, 900], [40, 16]],
])('the recording controls appear %s', (_case, region, [x, y]) => {
  expect(placeOverlayBar(area(region), display)).toEqual(area([x, y, 64, 274]));
});

test.each<[string, 'fullscreen' | 'custom' | 'camera', Sides | undefined, [number, number]]>([
  ['at the bottom centre of a display that is recorded completely', 'fullscreen', undefined, [570, 984]],
  ['below a selected area', 'custom', [100, 100, 800, 600], [128, 708]],
  ['inside an area that fills the display', 'custom', [0, 0, 1920, 1080], [1132, 1016]],
  ['in the corner for a camera recording', 'camera', undefined, [8, 1016]],
])('the recording bar appears %s', (_case, mode, rect, [x, y]) => {
  expect(placeRecordingBar({ mode, captureRect: rect && area(rect) }, display)).toEqual({ x, y });
});

test('the recording bar appears at 0, 0 when the size of the display is unknown', () => {
  expect(placeRecordingBar({ mode: 'fullscreen' }, area([50, 50, 0, 0]))).toEqual({ x: 0, y: 0 });
});

// The circle keeps 24 from the corner: 1920 - 180 - 24 = 1716. Previews are centred, so a width of
// 768 gives x = (1920 - 768) / 2 = 576. The large camera image is reduced to 80 percent of the
// display.
test.each<[string, Sides, 'bubble' | 'preview', [number, number] | undefined, Sides]>([
  ['the camera in a circle in the corner', [0, 0, 1920, 1080], 'bubble', undefined, [1716, 24, 180, 180]],
  ['the camera in a circle that fills a small area', [10, 10, 100, 100], 'bubble', undefined, [10, 10, 100, 100]],
  [
    'a preview of standard size until the size of the camera image is known',
    [0, 0, 1920, 1080],
    'preview',
    undefined,
    [576, 324, 768, 432],
  ],
  ['a smaller preview for a large camera image', [0, 0, 1920, 1080], 'preview', [1920, 1080], [192, 108, 1536, 864]],
  [
    'a preview in original size for a small camera image',
    [0, 0, 1920, 1080],
    'preview',
    [640, 480],
    [640, 300, 640, 480],
  ],
])('the camera window shows %s', (_case, within, variant, camera, bounds) => {
  const reported = camera && { width: camera[0], height: camera[1] };
  expect(cameraBubbleBounds(area(within), variant, reported)).toEqual(area(bounds));
});

// Windows keep a gap of 8. The last row has to avoid two of them: x is 1840 - 8 - 340 = 1492
// beside the tall one, and y is 16 + 48 + 8 = 72 below the wide one.
test.each<[string, Sides, Sides[], Sides]>([
  [
    'at its usual position if it covers no other window there',
    [1716, 24, 180, 180],
    [[1840, 300, 64, 274]],
    [1716, 24, 180, 180],
  ],
  ['to the left of a window in the same corner', [1716, 24, 180, 180], [[1840, 16, 64, 274]], [1652, 24, 180, 180]],
  ['to the right of a window in the left corner', [16, 16, 480, 48], [[16, 16, 64, 274]], [88, 16, 480, 48]],
  ['above a window at the bottom', [1564, 948, 340, 116], [[1520, 940, 384, 124]], [1564, 816, 340, 116]],
  [
    'where it covers none of several windows',
    [1564, 16, 340, 116],
    [
      [1840, 16, 64, 274],
      [1424, 16, 480, 48],
    ],
    [1492, 72, 340, 116],
  ],
])('a window is placed %s', (_case, wanted, others, place) => {
  expect(findFreePosition(area(wanted), others.map(area), display)).toEqual(area(place));
});

// A radius of 90 makes a square of 180 a circle. The heights must add up to 180, and the rows must
// cover between 98.5 and 100 percent of the circle's area.
test('the shape of a round window is approximated with rows of rectangles', () => {
  const rows = roundedRectangleRows(180, 180, 90);
  expect(rows.reduce((sum, row) => sum + row.height, 0)).toBe(180);
  const covered = rows.reduce((sum, row) => sum + row.width * row.height, 0);
  const share = covered / (Math.PI * 90 * 90);
  expect([share < 1, share > 0.985]).toEqual([true, true]);
});

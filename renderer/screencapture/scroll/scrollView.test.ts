/*
 * Tests how a selected area becomes frame pixels, with scaling, even sizes and clipping, and how
 * the height limit depends on the width.
 */
import { expect, it } from 'vitest';
import { maxStitchedHeight, viewRectangle } from './scrollView';

/**
 * The odd width shows the rounding: 301 becomes 300 at factor 1, but 602 at factor 2 stays.
 */
const area = { x: 10, y: 20, width: 301, height: 200 };

it.each([
  ['a screen', { width: 1920, height: 1080 }, { width: 1920, scaleFactor: 1 }, [10, 20, 300, 200]],
  ['a high-resolution screen', { width: 2880, height: 1800 }, { width: 2880, scaleFactor: 2 }, [20, 40, 602, 400]],
  [
    'a stream that is smaller than its screen',
    { width: 1440, height: 900 },
    { width: 2880, scaleFactor: 2 },
    [10, 20, 300, 200],
  ],
  ['a stream that ends within the area', { width: 200, height: 100 }, {}, [10, 20, 190, 80]],
])('converts a selected area to the pixels of %s', (_what, frame, screen, [x, y, width, height]) =>
  expect(viewRectangle(frame, area, screen)).toEqual({ x, y, width, height }),
);

it('allows a greater maximum height for narrow images than for wide ones', () => {
  // For 800 pixels, 48,000,000 / 800 would allow 60,000 rows, so the limit of 30,000 applies.
  expect([800, 1920].map(maxStitchedHeight)).toEqual([30_000, 25_000]);
});

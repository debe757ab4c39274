/*
 * Builds artificial pages, scrolls them through a list of positions, and compares the stitched
 * result with the page it came from. Pages hold one grey byte per pixel, while the frames given to
 * the stitcher are RGBA. The stitcher only returns strips, so the helper copies them into an image
 * itself. The pseudo-random state is shared by the whole module, so a page's text depends on how
 * many pages were created before it.
 */
import { describe, expect, it } from 'vitest';
import { type PaintStrip, ScrollStitcher } from './ScrollStitcher';

const WIDTH = 320;
const VIEW = 240;
const HEADER = 30;
const BAR = 12;

let seed = 1;
/**
 * The product stays below 2^53, so the sequence is exact and the same on each run. Starting from
 * 1, the seed never becomes 0.
 */
const random = () => {
  seed = (seed * 48_271) % 2_147_483_647;
  return seed / 2_147_483_647;
};

/** Creates a page with lines of random text. */
function makePage(height: number): Uint8Array {
  const page = new Uint8Array(WIDTH * height).fill(250);
  for (let top = 4; top + 10 < height; top += 16) {
    // The last word can start at column 267 and is at most 23 pixels long, so text ends before the
    // scroll bar at column 308.
    for (let x = 8; x < WIDTH - BAR - 40; x += 6 + Math.floor(random() * 30)) {
      const length = 4 + Math.floor(random() * 20);
      for (let row = top; row < top + 9; row++) {
        for (let at = x; at < x + length; at++) if (random() > 0.45) page[row * WIDTH + at] = 30;
      }
      x += length;
    }
  }
  return page;
}

/**
 * Returns what is visible when the page is scrolled by `scrolled` pixels: the content, an optional fixed header, and
 * the scroll bar.
 */
function view(page: Uint8Array, scrolled: number, { header = false } = {}) {
  const data = new Uint8ClampedArray(WIDTH * VIEW * 4);
  for (let row = 0; row < VIEW; row++) {
    for (let x = 0; x < WIDTH; x++) {
      const total = page.length / WIDTH;
      const inBar = x >= WIDTH - BAR;
      const thumb = (scrolled / total) * VIEW;
      // Rows below the end of the page are undefined in the array and become black.
      let value = inBar ? (row >= thumb && row < thumb + 40 ? 120 : 235) : (page[(scrolled + row) * WIDTH + x] ?? 0);
      if (header && !inBar && row < HEADER) value = x % 40 < 20 && row > 8 && row < 20 ? 200 : 60;
      data.set([value, value, value, 255], (row * WIDTH + x) * 4);
    }
  }
  return { width: WIDTH, height: VIEW, data };
}

function capture(page: Uint8Array, stops: number[], options: { header?: boolean; maxHeight?: number } = {}) {
  const stitcher = new ScrollStitcher({ maxHeight: options.maxHeight ?? 5000, scrollBarWidth: BAR });
  // Has room for one view below the page, because writes past the end of a typed array are
  // silently dropped.
  const image = new Uint8Array(page.length + WIDTH * VIEW);
  const kinds = stops.map((scrolled, place) => {
    const frame = view(page, scrolled, options);
    const { kind, paint } = stitcher.add(frame, { last: place === stops.length - 1 });
    for (const { x, width, fromRow, toRow, at } of paint as PaintStrip[]) {
      for (let row = fromRow; row < toRow; row++) {
        for (let column = x; column < x + width; column++) {
          image[(at + row - fromRow) * WIDTH + column] = frame.data[(row * WIDTH + column) * 4] as number;
        }
      }
    }
    return kind;
  });
  return { kinds, image, height: stitcher.height() };
}

/**
 * Leaves out the scroll bar columns, whose thumb moves between frames and isn't part of the page.
 */
function wrongRows(page: Uint8Array, { image, height }: { image: Uint8Array; height: number }, from = 0): number {
  let wrong = 0;
  for (let row = from; row < height; row++) {
    const part = (pixels: Uint8Array) => pixels.subarray(row * WIDTH, row * WIDTH + WIDTH - BAR).join();
    if (part(image) !== part(page)) wrong++;
  }
  return wrong;
}

const steady = (step: number, count: number) => Array.from({ length: count }, (_, place) => place * step);

describe('combining the frames of a scrolled page into one image', () => {
  it.each([
    ['slowly', steady(7, 60)],
    ['fast', steady(61, 12)],
    ['in a wave', steady(1, 40).map((turn) => Math.round(turn * 12 + 30 * Math.sin(turn / 4)))],
    ['down and back up', [0, 40, 90, 150, 110, 60, 100, 160, 220, 290]],
  ])('creates an exact image of the page when the user scrolls %s', (_how, stops) => {
    const page = makePage(1400);
    const result = capture(page, stops);
    // Scrolling back up adds no rows, so the furthest stop decides the height: 290 + 240 = 530 in
    // the last case.
    expect(result.height).toBe(Math.max(...stops) + VIEW);
    expect(wrongRows(page, result)).toBe(0);
  });

  it('shows a fixed header only once in the image', () => {
    const page = makePage(1400);
    const result = capture(page, steady(23, 40), { header: true });
    expect(result.height).toBe(39 * 23 + VIEW);
    // The first 30 rows of the image hold the header instead of page content.
    expect(wrongRows(page, result, HEADER)).toBe(0);
  });

  it('reports when the user scrolls too fast, and continues when they scroll back', () => {
    const page = makePage(2400);
    const { kinds, ...result } = capture(page, [0, 50, 1200, 60, 120, 180]);
    // The jump to 1200 shares no rows with the 240-row view at 50. The rejected frame isn't
    // stored, so 60 is compared with 50 again.
    expect(kinds).toEqual(['moved', 'moved', 'too-fast', 'moved', 'moved', 'moved']);
    expect([result.height, wrongRows(page, result)]).toEqual([180 + VIEW, 0]);
  });

  it('ends the image at the maximum height', () => {
    const { kinds, height } = capture(makePage(1400), steady(50, 8), { maxHeight: 400 });
    // The fifth stop would need 200 + 240 = 440 rows and is cut off at 400.
    expect([height, kinds.at(-1)]).toEqual([400, 'full']);
  });

  it('ignores small scroll movements, except in the last frame', () => {
    const page = makePage(800);
    // A 240-row view needs a movement of 5 rows, but the last frame needs only 1, so 3 rows count
    // at the end.
    expect(capture(page, [0, 0, 3, 3, 3]).kinds).toEqual(['moved', 'still', 'still', 'still', 'moved']);
    const stitcher = new ScrollStitcher({ maxHeight: 900 });
    const first = stitcher.add(view(page, 0));
    expect(stitcher.add({ width: 10, height: 10, data: new Uint8Array(400) })).toEqual({ kind: 'too-fast', paint: [] });
    expect(stitcher.add(view(page, 0), { last: true })).toEqual({ kind: 'still', paint: first.paint });
  });
});

/*
 * Checks decoding, encoding, scaling, cropping and pixel order of `NativeImage` on tiny images
 * built from RGBA pixels. Results are compared exactly, except after JPEG compression, which
 * changes colours slightly and so gets a tolerance.
 */
import { expect, it } from 'vitest';
import { NativeImage, nativeImage } from './nativeImage';

const red = [255, 0, 0, 255];
const clear = [0, 0, 0, 0];
const blue = [0, 0, 255, 255];

const imageOf = (width: number, height: number, ...pixels: number[][]) =>
  new NativeImage({ width, height, rgba: Buffer.from(pixels.flat()) });

it('converts an image to PNG, JPEG and a bitmap without changing its colours', () => {
  const original = imageOf(2, 1, red, blue);
  const again = nativeImage.createFromDataURL(original.toDataURL());
  expect(again.getSize()).toEqual({ width: 2, height: 1 });
  expect([...again.toPixels().rgba]).toEqual([...red, ...blue]);
  // `toBitmap` returns BGRA, so blue comes first.
  const [b, g, r] = nativeImage.createFromBuffer(imageOf(8, 8, ...Array(64).fill(red)).toJPEG()).toBitmap();
  expect([b as number, g as number].every((value) => value < 10) && (r as number) > 245).toBe(true);
});

/** Returns EXIF data with this orientation, as a camera adds it to a photo. */
const noteOf = (orientation: number) =>
  Buffer.from(
    `ffe10022457869660000 49492a0008000000 0100 12010300010000000${orientation}000000 00000000`.replaceAll(' ', ''),
    'hex',
  );

// Each row holds the orientation, the expected size, and the colours of the first and last pixel.
// Orientations 5, 6 and 8 swap width and height.
it.each([
  [1, 16, 8, red, blue],
  [3, 16, 8, blue, red],
  [6, 8, 16, red, blue],
  [8, 8, 16, blue, red],
  [5, 8, 16, red, blue],
])('rotates a photo by its EXIF orientation %i', (orientation, width, height, first, last) => {
  // The left half is red and the right half blue. The border lies at column 8, on the edge of
  // JPEG's 8×8 blocks, so the colours don't mix.
  const wide = imageOf(16, 8, ...Array.from({ length: 128 }, (_, at) => (at % 16 < 8 ? red : blue))).toJPEG();
  // Puts the EXIF segment directly after the two bytes that start a JPEG file.
  const photo = nativeImage.createFromBuffer(
    Buffer.concat([wide.subarray(0, 2), noteOf(orientation), wide.subarray(2)]),
  );
  expect(photo.getSize()).toEqual({ width, height });
  const { rgba } = photo.toPixels();
  const isLike = (colour: number[], at: number) =>
    colour.every((value, index) => Math.abs(value - (rgba[at + index] ?? 0)) < 30);
  expect([isLike(first, 0), isLike(last, rgba.length - 4)]).toEqual([true, true]);
});

it('scales images down without dark edges, and keeps their aspect ratio', () => {
  // The height follows from the ratio: 2 / (4 / 2) = 1. Each new pixel covers 2×2 old ones, on the
  // left two red and two clear. Alpha is halved to 128, but red must stay 255, as clear pixels
  // have no colour to add.
  const half = imageOf(4, 2, red, clear, blue, blue, red, clear, blue, blue).resize({ width: 2 });
  expect(half.getSize()).toEqual({ width: 2, height: 1 });
  expect([...half.toPixels().rgba]).toEqual([255, 0, 0, 128, ...blue]);
});

it('crops images, and treats invalid data as an empty image', () => {
  // The crop reaches past the right edge and is cut to one pixel: min(1 + 5, 2) - 1 = 1.
  const cut = imageOf(2, 2, red, blue, blue, red).crop({ x: 1, y: 0, width: 5, height: 1 });
  expect([...cut.toPixels().rgba]).toEqual(blue);
  for (const nothing of [
    nativeImage.createFromPath('/nowhere.png'),
    nativeImage.createFromDataURL('https://x'),
    nativeImage.createFromBuffer(Buffer.from('no picture at all')),
    imageOf(1, 1, red).crop({ x: 3, y: 0, width: 1, height: 1 }),
  ]) {
    expect([nothing.isEmpty(), nothing.resize({ width: 5 }).isEmpty(), nothing.toPNG().length]).toEqual([
      true,
      true,
      0,
    ]);
  }
});

it('reads and returns bitmaps in BGRA order', () => {
  const pixels = Buffer.from([...[1, 2, 3, 255], ...[4, 5, 6, 255]]);
  // These bytes are no image file, so the given size makes `createFromBuffer` read them as plain
  // pixels.
  const image = nativeImage.createFromBuffer(pixels, { width: 2, height: 1 });
  expect([...image.toPixels().rgba]).toEqual([3, 2, 1, 255, 6, 5, 4, 255]);
  expect(image.toBitmap()).toEqual(pixels);
  // Three pixels need 12 bytes, and the buffer has 8.
  expect(() => nativeImage.createFromBitmap(pixels, { width: 3, height: 1 })).toThrow('smaller');
});

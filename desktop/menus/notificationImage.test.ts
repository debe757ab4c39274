/*
 * Checks which images `notificationImage` passes on, using real encoded images instead of mocks.
 */
import { expect, it } from 'vitest';
import { nativeImage } from '../app/nativeImage';
import { notificationImage } from './notificationImage';

/**
 * Goes through PNG so that the image is created from encoded data, as with a file.
 */
const photo = (width: number, height: number) => {
  const drawn = nativeImage.createFromBitmap(Buffer.alloc(width * height * 4, 200), { width, height });
  return nativeImage.createFromBuffer(drawn.toPNG()) as never;
};

it('a notification image is scaled down, or left out if decoding it would take too long', () => {
  const [width, height] = notificationImage(photo(600, 300))['image-data']?.value ?? [];
  expect([width, height]).toEqual([256, 128]);
  // 4,000,000 pixels exceed the limit of 3,000,000.
  expect(notificationImage(photo(2000, 2000))).toEqual({});
  // Some phones write images whose size is known only after decoding. Such an image counts as too large.
  const drawn = nativeImage.createFromBitmap(Buffer.alloc(400, 200), { width: 10, height: 10 }).toJPEG();
  const unmeasured = Buffer.concat([
    drawn.subarray(0, 2),
    Buffer.from([0x00, 0xe1, 0x00, 0x04, 0, 0]),
    drawn.subarray(2),
  ]);
  // Shows that the image can be decoded, so the empty result below comes from its unknown pixel
  // count and not from broken data.
  expect(nativeImage.createFromBuffer(unmeasured).getSize()).toEqual({ width: 10, height: 10 });
  expect(notificationImage(nativeImage.createFromBuffer(unmeasured) as never)).toEqual({});
});

import { expect, it } from 'vitest';
import { nativeImage } from '../app/nativeImage';
import { notificationImage } from './notificationImage';

const photo = (width: number, height: number) => {
  const drawn = nativeImage.createFromBitmap(Buffer.alloc(width * height * 4, 200), { width, height });
  return nativeImage.createFromBuffer(drawn.toPNG()) as never;
};

it('shows a small picture, and leaves out one that would hold up the application', () => {
  const [width, height] = notificationImage(photo(600, 300))['image-data']?.value ?? [];
  expect([width, height]).toEqual([256, 128]);
  expect(notificationImage(photo(2000, 2000))).toEqual({});
});

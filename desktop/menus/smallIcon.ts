import type { NativeImage } from 'electron';
import { nativeImage } from '../app/nativeImage';

/** Returns the image, scaled down if it is higher than `height`. Null when there is no image. */
export function smallIcon(icon: NativeImage | string | undefined, height: number) {
  const image = typeof icon === 'string' ? nativeImage.createFromPath(icon) : icon;
  if (!image || image.isEmpty()) return null;
  return image.getSize().height > height ? image.resize({ height }) : image;
}

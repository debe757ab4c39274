import type { NativeImage } from 'electron';
import { nativeImage } from '../app/nativeImage';

/** Returns the image, scaled down if it is higher than this. Null when there is none. */
export function smallIcon(icon: NativeImage | string | undefined, height: number) {
  const image = typeof icon === 'string' ? nativeImage.createFromPath(icon) : icon;
  if (!image || image.isEmpty()) return null;
  return image.getSize().height > height ? image.resize({ height }) : image;
}

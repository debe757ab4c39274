import { isAbsolute } from 'node:path';
import { pathToFileURL } from 'node:url';
import { Variant } from 'dbus-next';
import type { NativeImage as ElectronImage } from 'electron';
import type { NativeImage } from '../app/nativeImage';

/** Larger than any service shows it; a photo of a camera would fill the bus. */
const LONGEST_SIDE = 256;
const MOST_PIXELS = 3_000_000;

/** The hints that give a notification its picture: from a file, or as pixels. */
export function notificationImage(icon: ElectronImage | string | undefined): Record<string, Variant> {
  if (!icon) return {};
  if (typeof icon === 'string') {
    return { 'image-path': new Variant('s', isAbsolute(icon) ? pathToFileURL(icon).href : icon) };
  }
  const image = icon as unknown as NativeImage;
  // A notification says as much without its picture, and a photo of a camera would hold up the application for seconds.
  if (image.pixelCount > MOST_PIXELS || image.isEmpty()) return {};
  const size = image.getSize();
  const isLarge = Math.max(size.width, size.height) > LONGEST_SIDE;
  const shown = isLarge
    ? image.resize(size.width > size.height ? { width: LONGEST_SIDE } : { height: LONGEST_SIDE })
    : image;
  const { width, height, rgba } = shown.toPixels();
  // Width, height, bytes a row, whether it has opacity, bits a channel, channels, pixels.
  return { 'image-data': new Variant('(iiibiiay)', [width, height, width * 4, true, 8, 4, rgba]) };
}

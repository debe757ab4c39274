import { isAbsolute } from 'node:path';
import { pathToFileURL } from 'node:url';
import { Variant } from 'dbus-next';
import type { NativeImage as ElectronImage } from 'electron';
import type { NativeImage } from '../app/nativeImage';

/** In pixels. No desktop shows larger images, and a camera photo would be too much data for the bus. */
const LONGEST_SIDE = 256;
const MOST_PIXELS = 3_000_000;

/** Returns the hints for a notification's image, which is a file or pixels. */
export function notificationImage(icon: ElectronImage | string | undefined): Record<string, Variant> {
  if (!icon) return {};
  if (typeof icon === 'string') {
    return { 'image-path': new Variant('s', isAbsolute(icon) ? pathToFileURL(icon).href : icon) };
  }
  const image = icon as unknown as NativeImage;
  // Decoding a camera photo would block the app for seconds. The notification is useful without it.
  if (image.pixelCount > MOST_PIXELS || image.isEmpty()) return {};
  const size = image.getSize();
  const isLarge = Math.max(size.width, size.height) > LONGEST_SIDE;
  const shown = isLarge
    ? image.resize(size.width > size.height ? { width: LONGEST_SIDE } : { height: LONGEST_SIDE })
    : image;
  const { width, height, rgba } = shown.toPixels();
  // Width, height, bytes per row, whether there is an alpha channel, bits per channel, channels, pixels.
  return { 'image-data': new Variant('(iiibiiay)', [width, height, width * 4, true, 8, 4, rgba]) };
}

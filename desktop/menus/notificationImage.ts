import { isAbsolute } from 'node:path';
import { pathToFileURL } from 'node:url';
import { Variant } from 'dbus-next';
import type { NativeImage as ElectronImage } from 'electron';
import type { NativeImage } from '../app/nativeImage';

/**
 * In pixels. Larger images are scaled down, because no desktop shows them at full size, and a camera photo would be too
 * much data for D-Bus.
 */
const LONGEST_SIDE = 256;
const MOST_PIXELS = 3_000_000;

export function notificationImage(icon: ElectronImage | string | undefined): Record<string, Variant> {
  if (!icon) return {};
  if (typeof icon === 'string') {
    return { 'image-path': new Variant('s', isAbsolute(icon) ? pathToFileURL(icon).href : icon) };
  }
  const image = icon as unknown as NativeImage;
  // Decoding a very large image would block the app for seconds, so the notification is shown without it.
  if (image.pixelCount > MOST_PIXELS || image.isEmpty()) return {};
  const size = image.getSize();
  const isLarge = Math.max(size.width, size.height) > LONGEST_SIDE;
  const shown = isLarge
    ? image.resize(size.width > size.height ? { width: LONGEST_SIDE } : { height: LONGEST_SIDE })
    : image;
  const { width, height, rgba } = shown.toPixels();
  // The notification service expects these values: width, height, bytes per row, whether there is an alpha channel,
  // bits per channel, number of channels, pixels.
  return { 'image-data': new Variant('(iiibiiay)', [width, height, width * 4, true, 8, 4, rgba]) };
}

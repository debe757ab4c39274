/*
 * Lists the displays and windows that can be captured, each with a scaled-down picture. Display
 * areas come from the `screen` singleton in points and are captured one by one from the root
 * window, while windows come from a single call to `captureWindows`. Both kinds pass through
 * `shrink` and end up in one list, displays first. Without an X server the list is empty.
 */
import type { Rectangle } from 'electron';
import { type NativeImage, nativeImage } from '../app/nativeImage';
import { captureStill } from './captureStill';
import { captureWindows } from './captureWindows';
import { connectX11 } from './connectX11';
import { intersection, readDesktopArea } from './readDisplays';
import { screen } from './screen';

interface Size {
  width: number;
  height: number;
}

interface Options {
  types: string[];
  thumbnailSize?: Size;
  fetchWindowIcons?: boolean;
}

interface CaptureSource {
  id: string;
  name: string;
  thumbnail: NativeImage;
  display_id: string;
  appIcon: NativeImage | null;
}

const usualSize = { width: 150, height: 150 };

/**
 * Fits the image into the given size without ever enlarging it. Only the width is passed to
 * `resize`. With 1920 × 1080 pixels and the usual size, the scale is min(150 / 1920, 150 / 1080,
 * 1) = 0.078125, so the new width is 150.
 */
function shrink(image: NativeImage, { width, height }: Size): NativeImage {
  const size = image.getSize();
  const scale = Math.min(width / size.width, height / size.height, 1);
  return image.isEmpty() || scale === 1 ? image : image.resize({ width: Math.round(size.width * scale) });
}

/** Captures an area of the screen, in points. */
async function captureArea(area: Rectangle): Promise<NativeImage> {
  const connection = await connectX11();
  if (!connection) return nativeImage.createEmpty();
  // The bounds of a display are stored and may be older than the server's current size, so the
  // area is cut to what the root window covers now.
  const shown = intersection(connection.toPixels(area), await readDesktopArea(connection));
  return captureStill(connection, connection.root, shown);
}

export const desktopCapturer = {
  async getSources({ types, thumbnailSize = usualSize, fetchWindowIcons }: Options): Promise<CaptureSource[]> {
    const connection = await connectX11();
    if (!connection) return [];
    // A size of 0 means that the caller doesn't need the images.
    const wantsStill = thumbnailSize.width > 0 && thumbnailSize.height > 0;
    const displays = types.includes('screen') ? screen.getAllDisplays() : [];
    // All display captures start here and run while the windows are captured below. Their results
    // are awaited when the list is built, which keeps the order of the displays.
    const screens = displays.map(async ({ id, label, bounds }): Promise<CaptureSource> => {
      const still = wantsStill ? await captureArea(bounds) : nativeImage.createEmpty();
      const thumbnail = shrink(still, thumbnailSize);
      return { id: `screen:${id}:0`, name: label, thumbnail, display_id: String(id), appIcon: null };
    });
    const windows = types.includes('window') ? await captureWindows(connection, wantsStill) : [];
    return [
      ...(await Promise.all(screens)),
      ...windows.map(({ id, name, still, icon }) => ({
        id: `window:${id}:0`,
        name,
        thumbnail: shrink(still, thumbnailSize),
        display_id: '',
        appIcon: fetchWindowIcons ? icon : null,
      })),
    ];
  },
};

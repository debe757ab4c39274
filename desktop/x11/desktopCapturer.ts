import type { Rectangle } from 'electron';
import { type NativeImage, nativeImage } from '../app/nativeImage';
import { connectX11, type XConnection } from './connectX11';
import { screen } from './screen';

interface Options {
  types: string[];
  thumbnailSize?: { width: number; height: number };
  fetchWindowIcons?: boolean;
}

export interface CaptureSource {
  id: string;
  name: string;
  thumbnail: NativeImage;
  display_id: string;
  appIcon: null;
}

const EVERY_PLANE = 0xffffffff;
const WHOLE_PIXELS = 2;

/** A still of a part of a window, or of the screen. */
async function still(connection: XConnection, window: number, area: Rectangle): Promise<NativeImage> {
  const { x, y, width, height } = area;
  const image = await connection.ask<{ data: Buffer }>((client, done) =>
    client.GetImage(WHOLE_PIXELS, window, x, y, width, height, EVERY_PLANE, done),
  );
  if (!image) return nativeImage.createEmpty();
  // The server leaves the fourth byte unused.
  for (let at = 3; at < image.data.length; at += 4) image.data[at] = 255;
  return nativeImage.createFromBitmap(image.data, { width, height });
}

export async function captureArea(area: Rectangle): Promise<NativeImage> {
  const connection = await connectX11();
  return connection ? still(connection, connection.root, area) : nativeImage.createEmpty();
}

function shrinkInto(image: NativeImage, { width, height }: { width: number; height: number }): NativeImage {
  if (image.isEmpty() || width === 0 || height === 0) return nativeImage.createEmpty();
  const size = image.getSize();
  const scale = Math.min(width / size.width, height / size.height, 1);
  return scale === 1 ? image : image.resize({ width: Math.round(size.width * scale) });
}

async function windowSources(connection: XConnection, size: { width: number; height: number }) {
  const windows = await connection.numbers(connection.root, '_NET_CLIENT_LIST');
  return Promise.all(
    windows.map(async (window): Promise<CaptureSource> => {
      const title = await connection.property(window, '_NET_WM_NAME');
      const place = await connection.ask<{ width: number; height: number }>((client, done) =>
        client.GetGeometry(window, done),
      );
      const picture = place ? await still(connection, window, { x: 0, y: 0, ...place }) : nativeImage.createEmpty();
      return {
        id: `window:${window}:0`,
        name: title?.data.toString() ?? '',
        thumbnail: shrinkInto(picture, size),
        display_id: '',
        appIcon: null,
      };
    }),
  );
}

export const desktopCapturer = {
  async getSources({ types, thumbnailSize = { width: 150, height: 150 } }: Options): Promise<CaptureSource[]> {
    const connection = await connectX11();
    if (!connection) return [];
    const screens = types.includes('screen') ? screen.getAllDisplays() : [];
    const sources = await Promise.all(
      screens.map(async ({ id, label, bounds }): Promise<CaptureSource> => {
        const thumbnail = shrinkInto(await still(connection, connection.root, bounds), thumbnailSize);
        return { id: `screen:${id}:0`, name: label, thumbnail, display_id: String(id), appIcon: null };
      }),
    );
    return types.includes('window') ? [...sources, ...(await windowSources(connection, thumbnailSize))] : sources;
  },
};

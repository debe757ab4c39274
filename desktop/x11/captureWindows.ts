import { type NativeImage, nativeImage } from '../app/nativeImage';
import { captureStill } from './captureStill';
import type { XConnection } from './XConnection';

interface Composite {
  majorOpcode: number;
}

interface CapturedWindow {
  id: number;
  name: string;
  still: NativeImage;
  icon: NativeImage | null;
}

/** Milliseconds to wait until programs have drawn the covered parts of their windows. */
const DRAWING_MS = 80;
const VIEWABLE = 2;
const notForPeople = ['_NET_WM_WINDOW_TYPE_DESKTOP', '_NET_WM_WINDOW_TYPE_DOCK'];

const REDIRECT = 1;
const UNREDIRECT = 3;

/**
 * With `on` set to true, the X server also draws the covered parts of the window, so that they can be captured. The
 * request is built here, because the `x11` package sends `UnredirectWindow` with a wrong length.
 */
function drawApart(connection: XConnection, { majorOpcode }: Composite, window: number, on: boolean): void {
  const request = Buffer.from([majorOpcode, on ? REDIRECT : UNREDIRECT, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0]);
  request.writeUInt32LE(window, 4);
  connection.send(request);
}

/**
 * Returns the windows that are neither hidden nor minimised, the top one first. Omits panels and the desktop itself.
 */
async function shownWindows(connection: XConnection): Promise<number[]> {
  const windows = (await connection.numbers(connection.root, '_NET_CLIENT_LIST_STACKING')).reverse();
  const unwanted = notForPeople.map((name) => connection.atom(name));
  const shown = await Promise.all(
    windows.map(async (window) => {
      const [types, attributes] = await Promise.all([
        connection.numbers(window, '_NET_WM_WINDOW_TYPE'),
        connection.ask<{ mapState: number }>((client, done) => client.GetWindowAttributes(window, done)),
      ]);
      return attributes?.mapState === VIEWABLE && !types.some((type) => unwanted.includes(type));
    }),
  );
  return windows.filter((_, index) => shown[index]);
}

/**
 * Lets covered windows be captured until the returned function is called. Does nothing on desktops with a compositor,
 * because covered windows can always be captured there.
 */
async function uncover(connection: XConnection, windows: readonly number[]): Promise<() => void> {
  const composite = connection.extension<Composite>('composite');
  const compositor = connection.atom('_NET_WM_CM_S0');
  const owner = await connection.ask<number>((client, done) => client.GetSelectionOwner(compositor, done));
  if (!composite || owner || windows.length === 0) return () => {};
  for (const window of windows) drawApart(connection, composite, window, true);
  await new Promise((resolve) => setTimeout(resolve, DRAWING_MS));
  return () => {
    for (const window of windows) drawApart(connection, composite, window, false);
  };
}

/**
 * Returns the title of a window. Older programs set only `WM_NAME`, which may not be UTF-8. So the window manager's
 * copy in `_NET_WM_VISIBLE_NAME` is preferred.
 */
async function readTitle(connection: XConnection, window: number): Promise<string> {
  for (const name of ['_NET_WM_NAME', '_NET_WM_VISIBLE_NAME', 'WM_NAME']) {
    const title = (await connection.property(window, name))?.data.toString();
    if (title) return title;
  }
  return '';
}

/** Returns the window's largest icon. */
async function readIcon(connection: XConnection, window: number): Promise<NativeImage | null> {
  const data = (await connection.property(window, '_NET_WM_ICON'))?.data;
  if (!data) return null;
  const words = new Uint32Array(data.buffer.slice(data.byteOffset, data.byteOffset + data.length));
  let [best, at] = [{ width: 0, height: 0, start: 0 }, 0];
  while (at + 2 <= words.length) {
    const [width = 0, height = 0] = words.subarray(at, at + 2);
    if (width > best.width && at + 2 + width * height <= words.length) best = { width, height, start: at + 2 };
    at += 2 + width * height;
  }
  if (!best.width) return null;
  const pixels = words.subarray(best.start, best.start + best.width * best.height);
  // Each pixel is a 32-bit ARGB number. In memory, its bytes are in the order BGRA, which `createFromBitmap` expects.
  const bitmap = Buffer.from(pixels.buffer, pixels.byteOffset, pixels.byteLength);
  return nativeImage.createFromBitmap(bitmap, best);
}

export async function captureWindows(connection: XConnection, wantsStill: boolean): Promise<CapturedWindow[]> {
  const windows = await shownWindows(connection);
  const cover = await uncover(connection, wantsStill ? windows : []);
  const captured = await Promise.all(
    windows.map(async (id): Promise<CapturedWindow> => {
      const [name, icon, size] = await Promise.all([
        readTitle(connection, id),
        readIcon(connection, id),
        connection.ask<{ width: number; height: number }>((client, done) => client.GetGeometry(id, done)),
      ]);
      const area = { x: 0, y: 0, width: size?.width ?? 0, height: size?.height ?? 0 };
      const still = wantsStill ? await captureStill(connection, id, area) : nativeImage.createEmpty();
      return { id, name, still, icon };
    }),
  );
  cover();
  return captured;
}

import x11 from 'x11';
import { XConnection } from './XConnection';

const OPENING_MS = 3000;
const ORDINARY_DPI = 96;
const extensions = ['randr', 'shape', 'screen-saver', 'composite'];

/**
 * Returns the scale factor of the screen. Like Chromium, calculates it from `GDK_SCALE` and from the font resolution in
 * the desktop's settings.
 */
async function readScale(connection: XConnection): Promise<number> {
  const settings = (await connection.property(connection.root, 'RESOURCE_MANAGER'))?.data.toString('latin1') ?? '';
  const dpi = Number(/^Xft\.dpi:\s*([\d.]+)/m.exec(settings)?.[1]) || ORDINARY_DPI;
  const scale = (dpi / ORDINARY_DPI) * (Number(process.env.GDK_SCALE) || 1);
  return Math.round(scale * 64) / 64;
}

async function open(display: string): Promise<XConnection> {
  const connection = await new Promise<XConnection>((resolve, reject) => {
    setTimeout(() => reject(new Error('the server does not answer')), OPENING_MS).unref();
    x11
      .createClient({ display, shm: false }, (error, opened) =>
        error ? reject(error) : resolve(new XConnection(opened)),
      )
      .on('error', reject);
  });
  await Promise.all(extensions.map((name) => connection.load(name)));
  connection.scale = await readScale(connection);
  return connection;
}

let opening: Promise<XConnection | null> | undefined;
let opened: XConnection | null = null;

/** Returns the shared connection to the X server, which is opened on first use. Null when there is no server. */
export function connectX11(): Promise<XConnection | null> {
  const display = process.env.DISPLAY;
  opening ??= (async () => {
    try {
      opened = display ? await open(display) : null;
    } catch (error) {
      console.error(`X11: no connection to ${display}`, error);
    }
    return opened;
  })();
  return opening;
}

/** Returns the shared connection to the X server without waiting for it. Null until the connection is open. */
export const x11Connection = (): XConnection | null => opened;

/** Closes the shared connection to the X server, for tests that start their own server. */
export async function disconnectX11(): Promise<void> {
  (await opening)?.close();
  opening = undefined;
  opened = null;
}

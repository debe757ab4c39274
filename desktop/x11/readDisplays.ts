/*
 * Reads the current displays from the X server and describes them in points. RandR provides the
 * active outputs, and properties of the root window provide the area that panels leave free.
 * `readDisplays` combines both in pixels and converts the results only at the end. Nothing is
 * stored here, so a caller that wants current values has to read again. The list has at least one
 * entry, and the primary display comes first if the server names one.
 */
import type { Rectangle } from 'electron';
import type { XConnection } from './XConnection';

/**
 * `bounds`, `workArea` and both sizes are in points. The scale factor belongs to the connection,
 * so it is the same for all displays.
 */
export interface DisplayInfo {
  id: number;
  label: string;
  bounds: Rectangle;
  workArea: Rectangle;
  workAreaSize: { width: number; height: number };
  size: { width: number; height: number };
  scaleFactor: number;
  rotation: number;
  internal: boolean;
}

/**
 * The response has the type `never` so that callbacks for any type of response can be passed.
 */
type Done = (error: Error | null | undefined, response: never) => unknown;

/** The methods of RandR that are used here. RandR is the extension of the X server that manages displays. */
export interface Randr {
  SelectInput(window: number, mask: number): void;
  GetScreenResourcesCurrent(window: number, done: Done): void;
  GetOutputPrimary(window: number, done: Done): void;
  GetOutputInfo(output: number, time: number, done: Done): void;
  GetCrtcInfo(crtc: number, time: number, done: Done): void;
}

interface Output {
  id: number;
  name: string;
  area: Rectangle;
  /** The rotation of the display: 1, 2, 4 and 8 mean 0°, 90°, 180° and 270°. */
  turn: number;
}

const LIT_UP = 0;

/**
 * Returns the area that both rectangles share. Without an overlap, the width or height is 0 and
 * never negative, so callers can test for 0. Example: x from 0 to 1000 and x from 900 to 1200 give
 * x = 900 and width = 1000 - 900 = 100.
 */
export function intersection(a: Rectangle, b: Rectangle): Rectangle {
  const [x, y] = [Math.max(a.x, b.x), Math.max(a.y, b.y)];
  const width = Math.max(Math.min(a.x + a.width, b.x + b.width) - x, 0);
  const height = Math.max(Math.min(a.y + a.height, b.y + b.height) - y, 0);
  return { x, y, width, height };
}

/** Returns the active displays, the primary one first. Mirrored displays count as one. */
async function readOutputs(connection: XConnection, randr: Randr): Promise<Output[]> {
  const { root } = connection;
  const [resources, primary] = await Promise.all([
    connection.ask<{ outputs: number[] }>((_client, done) => randr.GetScreenResourcesCurrent(root, done)),
    connection.ask<number>((_client, done) => randr.GetOutputPrimary(root, done)),
  ]);
  const found = await Promise.all(
    (resources?.outputs ?? []).map(async (id): Promise<Output | null> => {
      const output = await connection.ask<{ name: string; crtc: number; connection: number }>((_client, done) =>
        randr.GetOutputInfo(id, 0, done),
      );
      // An output without a CRTC shows no picture, even if a display is plugged in.
      if (!output?.crtc || output.connection !== LIT_UP) return null;
      const crtc = await connection.ask<Rectangle & { rotation: number }>((_client, done) =>
        randr.GetCrtcInfo(output.crtc, 0, done),
      );
      if (!crtc?.width) return null;
      const { x, y, width, height, rotation } = crtc;
      return { id, name: output.name, area: { x, y, width, height }, turn: rotation };
    }),
  );
  const outputs = found.filter((output) => output !== null);
  // The sort is stable: the primary output moves to the front, and the others keep the server's
  // order. If no primary output is known, nothing moves.
  outputs.sort((a, b) => Number(b.id === primary) - Number(a.id === primary));
  const places = outputs.map(({ area }) => JSON.stringify(area));
  // Keeps the first output for each area. This must follow the sort, so that the primary output is
  // the one that remains when displays are mirrored.
  return outputs.filter((_, index) => places.indexOf(places[index] as string) === index);
}

/**
 * Returns the area of all displays together, in pixels. Doesn't use `connection.display`, which still contains the size
 * from the start of the app.
 */
export async function readDesktopArea(connection: XConnection): Promise<Rectangle> {
  const size = await connection.ask<{ width: number; height: number }>((client, done) =>
    client.GetGeometry(connection.root, done),
  );
  return { x: 0, y: 0, width: size?.width ?? 0, height: size?.height ?? 0 };
}

/** Returns the area that panels and docks leave free on the current virtual desktop. */
async function readWorkArea(connection: XConnection, whole: Rectangle): Promise<Rectangle> {
  const [areas, [desktop = 0]] = await Promise.all([
    connection.numbers(connection.root, '_NET_WORKAREA'),
    connection.numbers(connection.root, '_NET_CURRENT_DESKTOP'),
  ]);
  // The property contains four numbers for each virtual desktop. For desktop 1, these are the
  // entries 4 to 7. Missing entries become 0, and then the whole area is used.
  const [x = 0, y = 0, width = 0, height = 0] = areas.slice(desktop * 4, desktop * 4 + 4);
  return width && height ? { x, y, width, height } : whole;
}

export async function readDisplays(connection: XConnection): Promise<DisplayInfo[]> {
  const randr = connection.extension<Randr>('randr');
  const whole = await readDesktopArea(connection);
  const outputs = randr ? await readOutputs(connection, randr) : [];
  // Without RandR or an active output, the whole desktop counts as one display that isn't rotated,
  // so callers never get an empty list.
  const shown = outputs.length > 0 ? outputs : [{ id: 1, name: 'Display', area: whole, turn: 1 }];
  const free = await readWorkArea(connection, whole);
  return shown.map(({ id, name, area, turn }) => {
    // The free area spans all displays together, so each display takes its own part. For a display
    // at x = 1920 with 1920 × 1080 pixels and a free area of 3840 × 1040 pixels at 0, 0, this is
    // 1920 × 1040 pixels at x = 1920.
    const usable = intersection(area, free);
    const bounds = connection.toPoints(area);
    // If the free area doesn't touch this display, the entire display counts as its work area
    // instead of an empty rectangle.
    const workArea = connection.toPoints(usable.width && usable.height ? usable : area);
    return {
      id,
      label: name,
      bounds,
      workArea,
      workAreaSize: { width: workArea.width, height: workArea.height },
      size: { width: bounds.width, height: bounds.height },
      scaleFactor: connection.scale,
      rotation: [1, 2, 4, 8].indexOf(turn & 15) * 90,
      internal: /^(eDP|LVDS|DSI)/i.test(name),
    };
  });
}

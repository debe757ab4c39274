/*
 * Keeps the list of displays that the rest of the app reads synchronously, and reports changes to
 * it as events. `start` subscribes to the X server and fills the list. Later changes go through
 * `update`, which compares the new list with the old one. Until `start` has finished, or without
 * an X server, the list contains the imagined display.
 */
import { EventEmitter } from 'node:events';
import { isDeepStrictEqual } from 'node:util';
import type { Point, Rectangle } from 'electron';
import { connectX11, x11Connection } from './connectX11';
import { type DisplayInfo, intersection, type Randr, readDisplays } from './readDisplays';
import type { XConnection } from './XConnection';

/** Returned when there is no real display. */
const imagined: DisplayInfo = {
  id: 1,
  label: 'Display',
  bounds: { x: 0, y: 0, width: 1280, height: 720 },
  workArea: { x: 0, y: 0, width: 1280, height: 720 },
  workAreaSize: { width: 1280, height: 720 },
  size: { width: 1280, height: 720 },
  scaleFactor: 1,
  rotation: 0,
  internal: false,
};

const SCREEN_CHANGE = 1;
/**
 * Changes are detected in these values only. Both sizes are derived from `bounds` and `workArea`,
 * so they need no comparison of their own.
 */
const measures = ['bounds', 'workArea', 'scaleFactor', 'rotation'] as const;

/**
 * Returns 0 for a point inside the display. The last pixel is at from + length - 1: for a display
 * from 0 with length 1000, the value 999 gives 0, and 1000 gives 1.
 */
function distance({ x, y }: Point, { bounds }: DisplayInfo): number {
  const beyond = (value: number, from: number, length: number) => Math.max(from - value, 0, value - from - length + 1);
  return Math.hypot(beyond(x, bounds.x, bounds.width), beyond(y, bounds.y, bounds.height));
}

/**
 * Provides the displays and the cursor position. The displays are read again when the X server reports a change. The
 * cursor position is requested at every call.
 */
class Screen extends EventEmitter {
  /**
   * Must never be empty, because the `reduce` calls below have no initial value and would throw an
   * error.
   */
  private displays: DisplayInfo[] = [imagined];
  private cursor: Point = { x: 0, y: 0 };

  /**
   * Reads the displays. Must be finished before the app's `ready` event, because the displays may be used from then on.
   */
  async start(): Promise<void> {
    const connection = await connectX11();
    if (!connection) return;
    connection.extension<Randr>('randr')?.SelectInput(connection.root, SCREEN_CHANGE);
    const areas = ['_NET_WORKAREA', '_NET_CURRENT_DESKTOP'].map((name) => connection.atom(name));
    // Listens before the first read, so that a change during the read isn't missed.
    connection.onEvent(({ name, wid, atom = 0 }) => {
      const isWorkArea = name === 'PropertyNotify' && wid === connection.root && areas.includes(atom);
      if (name === 'RRScreenChangeNotify' || isWorkArea) void this.update(connection);
    });
    this.displays = await readDisplays(connection);
  }

  private async update(connection: XConnection): Promise<void> {
    const displays = await readDisplays(connection);
    // The connection may have closed during the read. The answers would then be incomplete, so the
    // last known displays are kept.
    if (!connection.isOpen) return;
    const before = this.displays;
    // The new list is stored before any event is sent, so listeners that ask for the displays
    // already get the new ones.
    this.displays = displays;
    const find = (list: DisplayInfo[], id: number) => list.find((display) => display.id === id);
    for (const display of before) if (!find(displays, display.id)) this.emit('display-removed', {}, display);
    for (const display of displays) {
      const old = find(before, display.id);
      // Each read creates new objects, so the values are compared by content.
      const changed = measures.filter((measure) => !isDeepStrictEqual(old?.[measure], display[measure]));
      if (!old) this.emit('display-added', {}, display);
      else if (changed.length > 0) this.emit('display-metrics-changed', {}, display, changed);
    }
  }

  getCursorScreenPoint = (): Point => {
    const connection = x11Connection();
    const pointer = connection?.askNow<{ rootX: number; rootY: number }>((client, done) =>
      client.QueryPointer(connection.root, done),
    );
    // If the server doesn't answer, the last known position is returned, or 0, 0 if there was
    // none.
    if (connection && pointer) this.cursor = connection.toPoints({ x: pointer.rootX, y: pointer.rootY });
    return this.cursor;
  };

  getAllDisplays = (): DisplayInfo[] => this.displays;
  getPrimaryDisplay = (): DisplayInfo => this.displays[0] ?? imagined;

  /**
   * If two displays are equally near, the earlier one in the list wins.
   */
  getDisplayNearestPoint = (point: Point): DisplayInfo =>
    this.displays.reduce((nearest, other) => (distance(point, other) < distance(point, nearest) ? other : nearest));

  /**
   * Returns the display that shares the largest area with the rectangle. If none shares any, as
   * with a rectangle of width 0, the display nearest to the rectangle's top left corner is used.
   */
  getDisplayMatching = (rectangle: Rectangle): DisplayInfo => {
    const shared = ({ bounds }: DisplayInfo) => {
      const { width, height } = intersection(rectangle, bounds);
      return width * height;
    };
    const best = this.displays.reduce((most, other) => (shared(other) > shared(most) ? other : most));
    return shared(best) > 0 ? best : this.getDisplayNearestPoint(rectangle);
  };
}

export const screen = new Screen();

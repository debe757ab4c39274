import { EventEmitter } from 'node:events';
import type { Point, Rectangle } from 'electron';
import { connectX11, type XConnection } from './connectX11';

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

interface Randr {
  SelectInput(window: number, mask: number): void;
  GetScreenResources(window: number, done: unknown): void;
  GetCrtcInfo(crtc: number, time: number, done: unknown): void;
}

const whole: Rectangle = { x: 0, y: 0, width: 1280, height: 720 };

function display(id: number, bounds: Rectangle, workArea: Rectangle): DisplayInfo {
  return {
    id,
    label: `Display ${id}`,
    bounds,
    workArea,
    workAreaSize: { width: workArea.width, height: workArea.height },
    size: { width: bounds.width, height: bounds.height },
    scaleFactor: 1,
    rotation: 0,
    internal: false,
  };
}

function intersection(a: Rectangle, b: Rectangle): Rectangle {
  const [x, y] = [Math.max(a.x, b.x), Math.max(a.y, b.y)];
  const width = Math.max(Math.min(a.x + a.width, b.x + b.width) - x, 0);
  const height = Math.max(Math.min(a.y + a.height, b.y + b.height) - y, 0);
  return { x, y, width, height };
}

const area = ({ width, height }: Rectangle) => width * height;

function distance({ x, y }: Point, { bounds }: DisplayInfo): number {
  const beyond = (value: number, from: number, length: number) => Math.max(from - value, 0, value - from - length + 1);
  return beyond(x, bounds.x, bounds.width) + beyond(y, bounds.y, bounds.height);
}

/**
 * The calls answer at once, from a mirror of what the server last told: displays follow its events, and the cursor is
 * asked for anew at every call, so that its place is as old as the call before.
 */
class Screen extends EventEmitter {
  private displays: DisplayInfo[] = [display(1, whole, whole)];
  private cursor: Point = { x: 0, y: 0 };
  private connection: XConnection | null = null;

  /** Fills the mirror; the application isn't ready before. */
  async start(): Promise<void> {
    this.connection = await connectX11();
    const { connection } = this;
    if (!connection) return;
    const randr = await connection.ask<Randr>((client, done) => client.require('randr', done));
    randr?.SelectInput(connection.root, 1);
    connection.onEvent((event) => {
      const isWorkArea = event.name === 'PropertyNotify' && event.wid === connection.root;
      if (event.name === 'RRScreenChangeNotify' || isWorkArea) void this.read(connection, randr);
    });
    await this.read(connection, randr);
    await this.readCursor(connection);
  }

  private async read(connection: XConnection, randr: Randr | null): Promise<void> {
    const [server] = connection.display.screen;
    const total = { x: 0, y: 0, width: server?.pixel_width ?? 1280, height: server?.pixel_height ?? 720 };
    const places = (randr && (await readOutputs(connection, randr))) || [total];
    const [x, y, width, height] = await connection.numbers(connection.root, '_NET_WORKAREA');
    const usable = width && height ? { x: x as number, y: y as number, width, height } : total;
    const displays = places.map((bounds, index) => display(index + 1, bounds, intersection(bounds, usable)));
    if (JSON.stringify(displays) === JSON.stringify(this.displays)) return;
    this.displays = displays;
    this.emit('display-metrics-changed', {}, displays[0], ['bounds', 'workArea']);
  }

  private async readCursor(connection: XConnection): Promise<void> {
    const pointer = await connection.ask<{ rootX: number; rootY: number }>((client, done) =>
      client.QueryPointer(connection.root, done),
    );
    if (pointer) this.cursor = { x: pointer.rootX, y: pointer.rootY };
  }

  getCursorScreenPoint = (): Point => {
    if (this.connection) void this.readCursor(this.connection);
    return this.cursor;
  };
  getAllDisplays = (): DisplayInfo[] => this.displays;
  getPrimaryDisplay = (): DisplayInfo => this.displays[0] as DisplayInfo;
  getDisplayNearestPoint = (point: Point): DisplayInfo =>
    this.displays.reduce((nearest, other) => (distance(point, other) < distance(point, nearest) ? other : nearest));
  getDisplayMatching(rectangle: Rectangle): DisplayInfo {
    const shared = (other: DisplayInfo) => area(intersection(rectangle, other.bounds));
    const best = this.displays.reduce((most, other) => (shared(other) > shared(most) ? other : most));
    return shared(best) > 0 ? best : this.getDisplayNearestPoint(rectangle);
  }
}

async function readOutputs(connection: XConnection, randr: Randr): Promise<Rectangle[] | null> {
  const resources = await connection.ask<{ crtcs: number[]; configTimestamp?: number }>((_client, done) =>
    randr.GetScreenResources(connection.root, done),
  );
  const outputs = await Promise.all(
    (resources?.crtcs ?? []).map((crtc) =>
      connection.ask<Rectangle & { mode: number }>((_client, done) => randr.GetCrtcInfo(crtc, 0, done)),
    ),
  );
  const lit = outputs.filter((output) => output?.mode && output.width > 0) as Rectangle[];
  const places = lit.map(({ x, y, width, height }) => ({ x, y, width, height }));
  return places.length > 0 ? places : null;
}

export const screen = new Screen();

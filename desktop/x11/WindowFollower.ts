import { EventEmitter } from 'node:events';
import { isDeepStrictEqual } from 'node:util';
import type { Rectangle } from 'electron';
import type { XEvent } from 'x11';
import type { NativeWindowState } from './NativeWindow';
import type { XConnection } from './XConnection';

const UNMAPPED = 0;
const MINIMIZED = '_NET_WM_STATE_HIDDEN';
/** Long enough for a busy window manager: what it has not granted by then it has refused. */
const SETTLE_MS = 250;

export const MAXIMIZED = ['_NET_WM_STATE_MAXIMIZED_VERT', '_NET_WM_STATE_MAXIMIZED_HORZ'];
export const FULL_SCREEN = '_NET_WM_STATE_FULLSCREEN';

export type StateListener = (state: NativeWindowState, before: NativeWindowState) => void;

/** Keeps up with what the server and the window manager tell of a window. */
export class WindowFollower {
  state: NativeWindowState = {
    bounds: { x: 0, y: 0, width: 0, height: 0 },
    visible: false,
    minimized: false,
    maximized: false,
    fullScreen: false,
    focused: false,
  };
  /** In pixels, as all that goes to the server. */
  pixels: Rectangle = this.state.bounds;
  /** By their names. The window manager forgets those of a hidden window; here they are kept. */
  states: string[] = [];

  /** The place to return to from maximised and full screen. */
  private formerPixels: Rectangle = this.state.bounds;
  private seen = this.state;
  /** What was asked for and not yet seen counts as done, so that a caller can read what it has just set. */
  private expected: Partial<NativeWindowState> = {};
  private settling: NodeJS.Timeout | undefined;
  private refreshing: Promise<void> | null = null;
  private isStale = false;
  private readonly events = new EventEmitter().setMaxListeners(0);
  private readonly stopListening: Array<() => void>;
  /** The properties that matter here, and whose they are. */
  private readonly telling: ReadonlyMap<number, number>;

  constructor(
    private readonly connection: XConnection,
    private readonly window: number,
  ) {
    this.telling = new Map([
      [connection.atom('_NET_WM_STATE'), window],
      [connection.atom('_NET_CLIENT_LIST'), connection.root],
      [connection.atom('_NET_ACTIVE_WINDOW'), connection.root],
    ]);
    this.stopListening = [
      connection.watch(window),
      connection.onEvent((event) => this.onEvent(event)),
      connection.onClosed(() => this.onGone()),
    ];
  }

  private onEvent({ name, wid, wid1, atom = 0 }: XEvent): void {
    const isOurs = wid === this.window || wid1 === this.window;
    if (isOurs && name === 'DestroyNotify') this.onGone();
    else if (name === 'PropertyNotify' ? this.telling.get(atom) === wid : isOurs) void this.refresh();
  }

  private onGone(): void {
    for (const stop of this.stopListening.splice(0)) stop();
    clearTimeout(this.settling);
    this.events.emit('closed');
  }

  /** Reads the whole state again; what changes meanwhile is read once more at the end. */
  refresh(): Promise<void> {
    this.isStale = true;
    this.refreshing ??= (async () => {
      while (this.isStale) {
        this.isStale = false;
        await this.read();
      }
      this.refreshing = null;
    })();
    return this.refreshing;
  }

  private async read(): Promise<void> {
    const { connection, window, expected } = this;
    // One trip: they are answered in this order. Whether the window is there comes last, since its states go with it.
    const [atoms, managed, [active], size, place, attributes] = await Promise.all([
      connection.numbers(window, '_NET_WM_STATE'),
      connection.numbers(connection.root, '_NET_CLIENT_LIST'),
      connection.numbers(connection.root, '_NET_ACTIVE_WINDOW'),
      connection.ask<{ width: number; height: number }>((client, done) => client.GetGeometry(window, done)),
      connection.ask<{ destX: number; destY: number }>((client, done) =>
        client.TranslateCoordinates(window, connection.root, 0, 0, done),
      ),
      connection.ask<{ mapState: number }>((client, done) => client.GetWindowAttributes(window, done)),
    ]);
    if (!size || !place || !attributes) return;
    // On another desktop a window may be unmapped; the window manager holds on to it all the same.
    const visible = attributes.mapState !== UNMAPPED || managed.includes(window);
    const states = atoms.map((atom) => connection.atomName(atom));
    const minimized = visible && states.includes(MINIMIZED);
    const isGoing = this.expected.visible === false;
    if (visible && !isGoing) this.states = states.filter((name) => name !== MINIMIZED);
    const maximized = MAXIMIZED.every((name) => this.states.includes(name));
    const fullScreen = this.states.includes(FULL_SCREEN);
    const pixels = { x: place.destX, y: place.destY, width: size.width, height: size.height };
    this.seen = {
      bounds: connection.toPoints(pixels),
      visible,
      minimized,
      maximized,
      fullScreen,
      // The window manager may name a window that has just gone.
      focused: active === window && visible && !minimized,
    };
    // What was asked for since then this reading can't confirm: a window that is shown again may still seem to be there.
    const open = Object.entries(this.expected).filter(([name, value]) => {
      const state = name as keyof NativeWindowState;
      return !isDeepStrictEqual(expected[state], value) || !isDeepStrictEqual(this.seen[state], value);
    });
    this.expected = Object.fromEntries(open);
    this.publish();
    if (!this.expected.bounds) this.pixels = pixels;
    this.settleLater();
  }

  /** The host has put the window there: that is also where it returns to. */
  placed(pixels: Rectangle): void {
    this.pixels = pixels;
    this.formerPixels = pixels;
  }

  expect(change: Partial<NativeWindowState>): void {
    this.expected = { ...this.expected, ...change };
    this.publish();
    void this.refresh();
    this.settleLater();
  }

  /** While a window changes, its size and its states may not belong together. */
  private settleLater(): void {
    clearTimeout(this.settling);
    this.settling = setTimeout(() => {
      // Showing and hiding are never refused, only late.
      if (this.expected.visible !== undefined) return;
      this.expected = {};
      this.publish();
      this.formerPixels = this.normalPixels;
    }, SETTLE_MS).unref();
  }

  get normalPixels(): Rectangle {
    const { maximized, fullScreen } = this.state;
    return maximized || fullScreen ? this.formerPixels : this.pixels;
  }

  private publish(): void {
    const before = this.state;
    this.state = { ...this.seen, ...this.expected };
    if (!isDeepStrictEqual(this.state, before)) this.events.emit('state', this.state, before);
  }

  onStateChanged(listener: StateListener): () => void {
    this.events.on('state', listener);
    return () => this.events.off('state', listener);
  }

  onClosed(listener: () => void): () => void {
    this.events.on('closed', listener);
    return () => this.events.off('closed', listener);
  }
}

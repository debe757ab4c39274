import { EventEmitter } from 'node:events';
import { isDeepStrictEqual } from 'node:util';
import type { Rectangle } from 'electron';
import type { XEvent } from 'x11';
import type { NativeWindowState } from './NativeWindow';
import type { XConnection } from './XConnection';

const UNMAPPED = 0;
const MINIMIZED = '_NET_WM_STATE_HIDDEN';
/** Milliseconds after which a requested change counts as refused by the window manager. */
const SETTLE_MS = 250;

export const MAXIMIZED = ['_NET_WM_STATE_MAXIMIZED_VERT', '_NET_WM_STATE_MAXIMIZED_HORZ'];
export const FULL_SCREEN = '_NET_WM_STATE_FULLSCREEN';

export type StateListener = (state: NativeWindowState, before: NativeWindowState) => void;

/** Tracks the state of a window through events of the X server and the window manager. */
export class WindowStateTracker {
  state: NativeWindowState = {
    bounds: { x: 0, y: 0, width: 0, height: 0 },
    visible: false,
    minimized: false,
    maximized: false,
    fullScreen: false,
    focused: false,
  };
  /** Position and size of the window in pixels. `state` has them in points. */
  pixels: Rectangle = this.state.bounds;
  /**
   * Names of the window's states, such as `_NET_WM_STATE_ABOVE`. They are kept here, because the window manager forgets
   * them while the window is hidden.
   */
  states: string[] = [];

  /** Position and size in pixels to which the window returns from the maximised or full-screen state. */
  private formerPixels: Rectangle = this.state.bounds;
  private seen = this.state;
  /**
   * Requested values that are not confirmed yet. `state` already contains them, so that a caller can read what it has
   * just set.
   */
  private expected: Partial<NativeWindowState> = {};
  private settling: NodeJS.Timeout | undefined;
  private refreshing: Promise<void> | null = null;
  private isStale = false;
  private readonly events = new EventEmitter().setMaxListeners(0);
  private readonly stopListening: Array<() => void>;
  /**
   * Tells for each property of the state which window has it, this one or the root window. The keys are the X server's
   * numbers for the properties' names.
   */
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

  /** Reads the whole state of the window. If something changes while it is being read, reads it again. */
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
    // Hiding a window deletes states such as "maximised". If the visibility were read first, the window could seem
    // visible but no longer maximised.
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
    // The X server may report windows on other virtual desktops as hidden. They count as visible if the window manager
    // lists them.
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
      // The window manager may still report a window as active although it was just hidden. So only a visible window
      // counts as focused.
      focused: active === window && visible && !minimized,
    };
    // Drops the requested values that the window now has, except those requested while this function was reading.
    const open = Object.entries(this.expected).filter(([name, value]) => {
      const state = name as keyof NativeWindowState;
      return !isDeepStrictEqual(expected[state], value) || !isDeepStrictEqual(this.seen[state], value);
    });
    this.expected = Object.fromEntries(open);
    this.publish();
    if (!this.expected.bounds) this.pixels = pixels;
    this.settleLater();
  }

  /**
   * Called when the host has moved the window. If the window is later maximised and restored, it returns to this
   * position and size.
   */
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

  /**
   * Accepts the window's state as final when nothing has changed for `SETTLE_MS`. Before that, a window may already
   * have its maximised size, but not yet the state "maximised".
   */
  private settleLater(): void {
    clearTimeout(this.settling);
    this.settling = setTimeout(() => {
      // A request to show or hide a window has no time limit. The window manager never refuses it, but may be slow.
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

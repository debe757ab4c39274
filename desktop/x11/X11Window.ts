import { EventEmitter } from 'node:events';
import type { Rectangle } from 'electron';
import x11, { type XEvent } from 'x11';
import type { XConnection } from './connectX11';
import type { IconPixels, NativeWindow, NativeWindowState, WindowKind } from './NativeWindow';

/** As the conventions for window managers number them. */
const REMOVE = 0;
const ADD = 1;
const FROM_APPLICATION = 1;
const ICONIC = 3;
const STATIC_GRAVITY = 10;
const GIVEN = { position: 1, size: 2, minSize: 16, maxSize: 32, gravity: 512 };
const VIEWABLE = 2;
const HINTS = { functions: 1, decorations: 2 };
const ALL_FUNCTIONS = 1;
const CLOSE_FUNCTION = 32;
const URGENT = 256;
const ACCEPTS_INPUT = 1;

const kinds: Record<WindowKind, string> = {
  normal: '_NET_WM_WINDOW_TYPE_NORMAL',
  dialog: '_NET_WM_WINDOW_TYPE_DIALOG',
  utility: '_NET_WM_WINDOW_TYPE_UTILITY',
  popupMenu: '_NET_WM_WINDOW_TYPE_POPUP_MENU',
  splash: '_NET_WM_WINDOW_TYPE_SPLASH',
};

interface SizeLimits {
  minWidth?: number;
  minHeight?: number;
  maxWidth?: number;
  maxHeight?: number;
}

const LARGEST = 32_767;

/** A window under a window manager that follows the common conventions. */
export class X11Window implements NativeWindow {
  state: NativeWindowState = {
    bounds: { x: 0, y: 0, width: 0, height: 0 },
    visible: false,
    minimized: false,
    maximized: false,
    fullScreen: false,
    focused: false,
  };
  private readonly events = new EventEmitter();
  private readonly stopListening: () => void;
  private limits: SizeLimits = {};
  private hasFrame = true;
  private isClosable = true;
  private isUrgent = false;
  private isFocusable = true;
  private refreshing: Promise<void> | null = null;
  private isStale = false;
  /** Requests go out in the order in which they were asked for, though some must wait for an atom first. */
  private queue: Promise<unknown> = Promise.resolve();

  private constructor(
    private readonly connection: XConnection,
    readonly id: number,
  ) {
    this.events.setMaxListeners(0);
    this.stopListening = connection.onEvent((event) => this.onEvent(event));
  }

  static async attach(connection: XConnection, id: number): Promise<X11Window> {
    const window = new X11Window(connection, id);
    const { StructureNotify, PropertyChange } = x11.eventMask as Record<string, number>;
    connection.client.ChangeWindowAttributes(id, { eventMask: (StructureNotify ?? 0) | (PropertyChange ?? 0) });
    connection.client.ChangeWindowAttributes(connection.root, { eventMask: PropertyChange ?? 0 });
    await window.refresh();
    return window;
  }

  private onEvent(event: XEvent): void {
    if (event.name === 'DestroyNotify' && event.wid === this.id) {
      this.stopListening();
      this.events.emit('closed');
      return;
    }
    const isOurs = event.wid === this.id || event.wid1 === this.id;
    const mayChangeFocus = event.name === 'PropertyNotify' && event.wid === this.connection.root;
    if (isOurs || mayChangeFocus) void this.refresh();
  }

  /** Reads the whole state again; changes that come meanwhile are read once more at the end. */
  private refresh(): Promise<void> {
    this.isStale = true;
    this.refreshing ??= (async () => {
      while (this.isStale) {
        this.isStale = false;
        const state = await this.readState();
        if (state && !this.isStale) this.adopt(state);
      }
    })().finally(() => {
      this.refreshing = null;
    });
    return this.refreshing;
  }

  private adopt(state: NativeWindowState): void {
    const before = this.state;
    if (JSON.stringify(state) === JSON.stringify(before)) return;
    this.state = state;
    this.events.emit('state', state, before);
  }

  private async readState(): Promise<NativeWindowState | null> {
    const { connection, id } = this;
    const [size, place, attributes, states, [active], [iconState]] = await Promise.all([
      connection.ask<{ width: number; height: number }>((client, done) => client.GetGeometry(id, done)),
      connection.ask<{ destX: number; destY: number }>((client, done) =>
        client.TranslateCoordinates(id, connection.root, 0, 0, done),
      ),
      connection.ask<{ mapState: number }>((client, done) => client.GetWindowAttributes(id, done)),
      connection.numbers(id, '_NET_WM_STATE'),
      connection.numbers(connection.root, '_NET_ACTIVE_WINDOW'),
      connection.numbers(id, 'WM_STATE'),
    ]);
    if (!size || !place || !attributes) return null;
    const has = async (name: string) => states.includes(await connection.atom(name));
    const minimized = iconState === ICONIC;
    return {
      bounds: { x: place.destX, y: place.destY, width: size.width, height: size.height },
      visible: attributes.mapState === VIEWABLE || minimized,
      minimized,
      maximized: (await has('_NET_WM_STATE_MAXIMIZED_VERT')) && (await has('_NET_WM_STATE_MAXIMIZED_HORZ')),
      fullScreen: await has('_NET_WM_STATE_FULLSCREEN'),
      focused: active === id,
    };
  }

  private inOrder(work: () => Promise<unknown> | undefined): void {
    this.queue = this.queue.then(work).catch(() => {});
  }

  setBounds(wanted: Partial<Rectangle>): void {
    this.inOrder(async () => {
      const bounds = { ...this.state.bounds, ...wanted };
      this.state = { ...this.state, bounds };
      await this.writeSizeHints();
      if (this.state.visible) {
        const given = 0xf << 8;
        const place = [bounds.x, bounds.y, bounds.width, bounds.height].map((value) => value >>> 0);
        await this.connection.askManager(this.id, '_NET_MOVERESIZE_WINDOW', [STATIC_GRAVITY | given, ...place]);
      }
      // Without a window manager, and for a window that isn't shown, the server itself moves it.
      if (!this.state.visible || !(await this.isManaged())) {
        this.connection.client.ConfigureWindow(this.id, { ...bounds });
      }
    });
  }

  private async isManaged(): Promise<boolean> {
    return (await this.connection.numbers(this.connection.root, '_NET_SUPPORTING_WM_CHECK')).length > 0;
  }

  setSizeLimits(limits: SizeLimits): void {
    this.limits = { ...this.limits, ...limits };
    this.inOrder(() => this.writeSizeHints());
  }

  private writeSizeHints(): Promise<void> {
    const { bounds } = this.state;
    const { minWidth = 1, minHeight = 1, maxWidth = 0, maxHeight = 0 } = this.limits;
    const hasMaximum = maxWidth > 0 || maxHeight > 0;
    const flags = GIVEN.position | GIVEN.size | GIVEN.minSize | (hasMaximum ? GIVEN.maxSize : 0) | GIVEN.gravity;
    const hints = [flags, bounds.x, bounds.y, bounds.width, bounds.height, minWidth, minHeight];
    const rest = [maxWidth || LARGEST, maxHeight || LARGEST, 0, 0, 0, 0, 0, 0, 0, 0, STATIC_GRAVITY];
    const values = [...hints, ...rest].map((value) => value >>> 0);
    return this.connection.setProperty(this.id, 'WM_NORMAL_HINTS', 'WM_SIZE_HINTS', 32, values);
  }

  setFrame(on: boolean): void {
    this.hasFrame = on;
    this.writeFrameHints();
  }

  setClosable(on: boolean): void {
    this.isClosable = on;
    this.writeFrameHints();
  }

  private writeFrameHints(): void {
    // With "all functions" set, the others that are named are taken away.
    const functions = this.isClosable ? ALL_FUNCTIONS : ALL_FUNCTIONS | CLOSE_FUNCTION;
    const hints = [HINTS.functions | HINTS.decorations, functions, this.hasFrame ? 1 : 0, 0, 0];
    // The property's type is its own name; written with another it is ignored.
    this.inOrder(() => this.connection.setProperty(this.id, '_MOTIF_WM_HINTS', '_MOTIF_WM_HINTS', 32, hints));
  }

  setTitle(title: string): void {
    const text = Buffer.from(title);
    this.inOrder(async () => {
      await this.connection.setProperty(this.id, '_NET_WM_NAME', 'UTF8_STRING', 8, text);
      await this.connection.setProperty(this.id, 'WM_NAME', 'UTF8_STRING', 8, text);
    });
  }

  setIcon(icons: readonly IconPixels[]): void {
    const values = icons.flatMap(({ width, height, rgba }) => {
      const pixels = Array.from({ length: width * height }, (_, index) => {
        const [red = 0, green = 0, blue = 0, alpha = 0] = rgba.subarray(index * 4, index * 4 + 4);
        return ((alpha << 24) | (red << 16) | (green << 8) | blue) >>> 0;
      });
      return [width, height, ...pixels];
    });
    this.inOrder(() => this.connection.setProperty(this.id, '_NET_WM_ICON', 'CARDINAL', 32, values));
  }

  /** A window that isn't shown carries its states as a property; a shown one must ask for them. */
  private setStates(on: boolean, ...names: string[]): void {
    this.inOrder(async () => {
      const atoms = await Promise.all(names.map((name) => this.connection.atom(name)));
      if (this.state.visible) {
        const [first = 0, second = 0] = atoms;
        const change = [on ? ADD : REMOVE, first, second, FROM_APPLICATION, 0];
        await this.connection.askManager(this.id, '_NET_WM_STATE', change);
        return;
      }
      const others = (await this.connection.numbers(this.id, '_NET_WM_STATE')).filter((atom) => !atoms.includes(atom));
      await this.connection.setProperty(this.id, '_NET_WM_STATE', 'ATOM', 32, on ? [...others, ...atoms] : others);
    });
  }

  setAlwaysOnTop = (on: boolean): void => this.setStates(on, '_NET_WM_STATE_ABOVE');
  setSkipTaskbar = (on: boolean): void => this.setStates(on, '_NET_WM_STATE_SKIP_TASKBAR', '_NET_WM_STATE_SKIP_PAGER');
  setOnAllWorkspaces = (on: boolean): void => this.setStates(on, '_NET_WM_STATE_STICKY');
  setFullScreen = (on: boolean): void => this.setStates(on, '_NET_WM_STATE_FULLSCREEN');
  maximize = (): void => this.setStates(true, '_NET_WM_STATE_MAXIMIZED_VERT', '_NET_WM_STATE_MAXIMIZED_HORZ');

  setParent(parent: NativeWindow | null): void {
    const ids = parent ? [parent.id] : [];
    this.inOrder(() => this.connection.setProperty(this.id, 'WM_TRANSIENT_FOR', 'WINDOW', 32, ids));
  }

  setKind(kind: WindowKind): void {
    this.inOrder(async () => {
      const type = await this.connection.atom(kinds[kind]);
      await this.connection.setProperty(this.id, '_NET_WM_WINDOW_TYPE', 'ATOM', 32, [type]);
    });
  }

  setOpacity(opacity: number): void {
    const value = Math.round(Math.min(Math.max(opacity, 0), 1) * 0xffffffff);
    this.inOrder(() => this.connection.setProperty(this.id, '_NET_WM_WINDOW_OPACITY', 'CARDINAL', 32, [value]));
  }

  setUrgent(on: boolean): void {
    this.isUrgent = on;
    this.writeHints();
    this.setStates(on, '_NET_WM_STATE_DEMANDS_ATTENTION');
  }

  setFocusable(on: boolean): void {
    this.isFocusable = on;
    this.writeHints();
  }

  private writeHints(): void {
    const hints = [ACCEPTS_INPUT | (this.isUrgent ? URGENT : 0), this.isFocusable ? 1 : 0, 0, 0, 0, 0, 0, 0, 0];
    this.inOrder(() => this.connection.setProperty(this.id, 'WM_HINTS', 'WM_HINTS', 32, hints));
  }

  setClickThrough(on: boolean): void {
    this.inOrder(async () => {
      const shape = await this.connection.ask<{
        Op: { Set: number };
        Kind: { Input: number };
        Rectangles(op: number, kind: number, window: number, x: number, y: number, areas: number[][]): void;
      }>((client, done) => client.require('shape', done));
      const { width, height } = this.state.bounds;
      const areas = on ? [] : [[0, 0, Math.max(width, 1), Math.max(height, 1)]];
      shape?.Rectangles(shape.Op.Set, shape.Kind.Input, this.id, 0, 0, areas);
    });
  }

  show(activate: boolean): void {
    this.inOrder(async () => {
      if (!activate) await this.connection.setProperty(this.id, '_NET_WM_USER_TIME', 'CARDINAL', 32, [0]);
      await this.writeSizeHints();
      this.connection.client.MapWindow(this.id);
      await this.refresh();
    });
    if (activate) this.focus();
  }

  hide(): void {
    this.inOrder(async () => {
      const { client, root } = this.connection;
      client.UnmapWindow(this.id);
      // The window manager lets go of a window only when it is told so as well.
      const { SubstructureRedirect = 0, SubstructureNotify = 0 } = x11.eventMask as Record<string, number>;
      client.SendEvent(root, 0, SubstructureRedirect | SubstructureNotify, {
        name: 'UnmapNotify',
        event: root,
        wid: this.id,
        fromConfigure: false,
      });
      await this.refresh();
    });
  }

  focus(): void {
    this.inOrder(() => this.connection.askManager(this.id, '_NET_ACTIVE_WINDOW', [FROM_APPLICATION, 0, 0, 0, 0]));
  }

  moveTop(): void {
    this.inOrder(async () => this.connection.client.RaiseWindow(this.id));
  }

  minimize(): void {
    this.inOrder(() => this.connection.askManager(this.id, 'WM_CHANGE_STATE', [ICONIC, 0, 0, 0, 0]));
  }

  restore(): void {
    if (this.state.minimized) this.show(true);
    else this.setStates(false, '_NET_WM_STATE_MAXIMIZED_VERT', '_NET_WM_STATE_MAXIMIZED_HORZ');
  }

  onStateChanged(listener: (state: NativeWindowState, before: NativeWindowState) => void): () => void {
    this.events.on('state', listener);
    return () => this.events.off('state', listener);
  }

  onClosed(listener: () => void): () => void {
    this.events.on('closed', listener);
    return () => this.events.off('closed', listener);
  }
}

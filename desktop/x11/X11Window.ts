import type { Rectangle } from 'electron';
import x11 from 'x11';
import type { IconPixels, NativeWindow, NativeWindowState, WindowKind } from './NativeWindow';
import { WindowProperties } from './WindowProperties';
import { type ShapeExtension, WindowShape } from './WindowShape';
import { FULL_SCREEN, MAXIMIZED, type StateListener, WindowStateTracker } from './WindowStateTracker';
import { frameHints, generalHints, iconData, isFixed, type SizeLimits, sizeHints } from './windowHints';
import type { XConnection } from './XConnection';

/** These numbers are defined by ICCCM and EWMH, the conventions for window managers on X11. */
const REMOVE = 0;
const ADD = 1;
const BY_THE_PERSON = 2;
const NORMAL = 1;
const ICONIC = 3;
const EVERY_DESKTOP = 0xffffffff;
const ICON = '_NET_WM_ICON';

const kinds: Record<WindowKind, string> = {
  dialog: '_NET_WM_WINDOW_TYPE_DIALOG',
  popupMenu: '_NET_WM_WINDOW_TYPE_POPUP_MENU',
};

/** Controls a window of Chromium from outside, through the conventions that all common window managers follow. */
export class X11Window implements NativeWindow {
  private readonly follower: WindowStateTracker;
  private readonly properties: WindowProperties;
  private readonly shape: WindowShape;
  private limits: SizeLimits = {};
  private isUrgent = false;
  private isFocusable = true;
  private isOnEveryDesktop = false;

  private constructor(
    private readonly connection: XConnection,
    readonly id: number,
  ) {
    this.follower = new WindowStateTracker(connection, id);
    this.properties = new WindowProperties(connection, id);
    this.shape = new WindowShape(connection, id);
    this.follower.onClosed(() => {
      this.properties.stop();
      this.shape.stop();
    });
  }

  static async attach(connection: XConnection, id: number): Promise<X11Window> {
    const window = new X11Window(connection, id);
    await window.follower.refresh();
    return window;
  }

  get state(): NativeWindowState {
    return this.follower.state;
  }

  get normalBounds(): Rectangle {
    return this.connection.toPoints(this.follower.normalPixels);
  }

  onStateChanged = (listener: StateListener): (() => void) => this.follower.onStateChanged(listener);

  setBounds(wanted: Partial<Rectangle>): void {
    const pixels = { ...this.follower.pixels, ...this.connection.toPixels(wanted) };
    const { width, height } = pixels;
    // A window with a fixed size has equal minimum and maximum sizes. Both must change too, or the window manager would
    // refuse the new size.
    if (isFixed(this.limits)) this.limits = { minWidth: width, minHeight: height, maxWidth: width, maxHeight: height };
    this.place(pixels);
    this.follower.expect({ bounds: { ...this.state.bounds, ...wanted } });
  }

  private place(pixels: Rectangle): void {
    this.follower.placed(pixels);
    this.writeSizeHints();
    // The size limits must be written before this request, because the window manager applies them to the new size.
    this.connection.tell((client) => client.ConfigureWindow(this.id, { ...pixels }));
  }

  setSizeLimits(limits: SizeLimits): void {
    this.limits = { ...this.limits, ...this.connection.toPixels(limits) };
    this.writeSizeHints();
  }

  private writeSizeHints(): void {
    this.properties.write('WM_NORMAL_HINTS', 'WM_SIZE_HINTS', sizeHints(this.follower.normalPixels, this.limits));
  }

  setFrame(on: boolean): void {
    // The property's type has the same name as the property. With any other type, window managers ignore the property.
    this.properties.write('_MOTIF_WM_HINTS', '_MOTIF_WM_HINTS', frameHints(on));
  }

  setTitle(title: string): void {
    const text = Buffer.from(title);
    this.connection.setProperty(this.id, '_NET_WM_NAME', 'UTF8_STRING', 8, text);
    this.connection.setProperty(this.id, 'WM_NAME', 'UTF8_STRING', 8, text);
  }

  setIcon(icons: readonly IconPixels[]): void {
    this.properties.write(ICON, 'CARDINAL', iconData(icons));
  }

  /** Turns window states such as "maximised" on or off. If the window is hidden, they are applied when it is shown. */
  private setStates(on: boolean, ...names: string[]): void {
    const others = this.follower.states.filter((name) => !names.includes(name));
    this.follower.states = on ? [...others, ...names] : others;
    if (!this.state.visible) return void this.follower.refresh();
    const [first = 0, second = 0] = names.map((name) => this.connection.atom(name));
    this.connection.askManager(this.id, '_NET_WM_STATE', [on ? ADD : REMOVE, first, second, BY_THE_PERSON, 0]);
  }

  setAlwaysOnTop = (on: boolean): void => this.setStates(on, '_NET_WM_STATE_ABOVE');
  setSkipTaskbar = (on: boolean): void => this.setStates(on, '_NET_WM_STATE_SKIP_TASKBAR', '_NET_WM_STATE_SKIP_PAGER');
  setFullScreen = (on: boolean): void => this.setStates(on, FULL_SCREEN);
  maximize = (): void => this.setStates(true, ...MAXIMIZED);

  setOnAllWorkspaces(on: boolean): void {
    this.isOnEveryDesktop = on;
    if (!this.state.visible) return;
    const [current = 0] = this.connection.numbersNow(this.connection.root, '_NET_CURRENT_DESKTOP');
    this.connection.askManager(this.id, '_NET_WM_DESKTOP', [on ? EVERY_DESKTOP : current, BY_THE_PERSON, 0, 0, 0]);
  }

  setParent(parent: NativeWindow): void {
    this.properties.write('WM_TRANSIENT_FOR', 'WINDOW', [parent.id]);
    // A dialog without an icon gets the icon of its parent window. Otherwise, it would show Chromium's icon.
    const icon = !this.properties.has(ICON) && this.connection.propertyNow(parent.id, ICON);
    if (icon) this.properties.write(ICON, 'CARDINAL', icon.data);
  }

  setKind(kind: WindowKind): void {
    this.properties.write('_NET_WM_WINDOW_TYPE', 'ATOM', [this.connection.atom(kinds[kind])]);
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

  private writeHints(firstState = NORMAL): void {
    this.properties.write('WM_HINTS', 'WM_HINTS', generalHints(this.isFocusable, firstState, this.isUrgent));
  }

  setClickThrough(on: boolean): void {
    const shape = this.connection.extension<ShapeExtension>('shape');
    this.connection.tell(() => {
      if (on) shape?.Rectangles(shape.Op.Set, shape.Kind.Input, this.id, 0, 0, []);
      else shape?.Mask(shape.Op.Set, shape.Kind.Input, this.id, 0, 0, 0);
    });
  }

  setShape = (areas: readonly Rectangle[]): void => this.shape.set(areas);

  show(activate: boolean): void {
    if (!this.state.visible) this.appear(activate, NORMAL);
    else this.connection.tell((client) => client.MapWindow(this.id));
    this.follower.expect({ visible: true, minimized: false });
    if (activate) this.focus();
  }

  /**
   * Shows a hidden window. The window manager has forgotten the window's states, and whether it is on all virtual
   * desktops, so they are set again.
   */
  private appear(activate: boolean, firstState: number): void {
    const { connection, follower, id } = this;
    const { bounds } = this.state;
    this.writeHints(firstState);
    this.place(follower.normalPixels);
    follower.expect({ bounds });
    const states = follower.states.map((name) => connection.atom(name));
    connection.setProperty(id, '_NET_WM_STATE', 'ATOM', 32, states);
    if (this.isOnEveryDesktop) connection.setProperty(id, '_NET_WM_DESKTOP', 'CARDINAL', 32, [EVERY_DESKTOP]);
    else connection.deleteProperty(id, '_NET_WM_DESKTOP');
    // If the property `_NET_WM_USER_TIME` is 0, the window manager shows the window without focusing it.
    if (activate) connection.deleteProperty(id, '_NET_WM_USER_TIME');
    else connection.setProperty(id, '_NET_WM_USER_TIME', 'CARDINAL', 32, [0]);
    connection.tell((client) => {
      // Removes the window's background colour. Otherwise, this colour would flash until Chromium has drawn the window.
      client.ChangeWindowAttributes(id, { backgroundPixmap: 0 });
      client.MapWindow(id);
    });
  }

  hide(): void {
    const { root } = this.connection;
    const { SubstructureRedirect, SubstructureNotify } = x11.eventMask;
    this.connection.tell((client) => {
      client.UnmapWindow(this.id);
      // By convention, the window manager must also receive the event `UnmapNotify`. Otherwise, it may treat the hidden
      // window as open.
      const event = { name: 'UnmapNotify', event: root, wid: this.id, fromConfigure: false };
      client.SendEvent(root, 0, SubstructureRedirect | SubstructureNotify, event);
    });
    this.follower.expect({ visible: false, minimized: false, focused: false });
  }

  focus(): void {
    const { connection, id } = this;
    const [home = EVERY_DESKTOP] = connection.numbersNow(id, '_NET_WM_DESKTOP');
    const [current] = connection.numbersNow(connection.root, '_NET_CURRENT_DESKTOP');
    // Some window managers focus a window without switching to its virtual desktop. So the switch is requested here.
    if (home !== EVERY_DESKTOP && home !== current) {
      connection.askManager(connection.root, '_NET_CURRENT_DESKTOP', [home, 0, 0, 0, 0]);
    }
    connection.askManager(id, '_NET_ACTIVE_WINDOW', [BY_THE_PERSON, 0, 0, 0, 0]);
  }

  moveTop(): void {
    this.connection.tell((client) => client.RaiseWindow(this.id));
  }

  minimize(): void {
    if (!this.state.visible) this.appear(false, ICONIC);
    else this.connection.askManager(this.id, 'WM_CHANGE_STATE', [ICONIC, 0, 0, 0, 0]);
  }

  restore(): void {
    if (this.state.minimized) this.show(true);
    else this.setStates(false, ...MAXIMIZED);
  }
}

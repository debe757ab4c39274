/*
 * Keeps the host's view of a window in `state` and passes each change on to the native window,
 * which arrives later through `adopt`. Until then, `withNative` queues the work, and `adopt` runs
 * it in the order of the calls. In the other direction, `onNativeState` copies what changed on the
 * screen into `state` and emits the events. Methods such as `show` or `maximize` therefore emit
 * nothing themselves: their events follow when the native window reports the change.
 */
import { EventEmitter } from 'node:events';
import type { BrowserWindowConstructorOptions, NativeImage, Rectangle } from 'electron';
import { nativeImage } from '../app/nativeImage';
import { swapRedAndBlue } from '../app/pixels';
import type { NativeWindow, NativeWindowState } from '../x11/NativeWindow';
import { screen } from '../x11/screen';
import { createEvent } from './createEvent';

/**
 * `bounds` is left out because it isn't a flag. `onNativeState` compares it separately.
 */
type Flag = Exclude<keyof NativeWindowState, 'bounds'>;

/** The window events for each flag: `on` is emitted when the flag becomes true, and `off` when it becomes false. */
const flagEvents: [flag: Flag, on: string, off: string][] = [
  ['visible', 'show', 'hide'],
  ['minimized', 'minimize', 'restore'],
  ['maximized', 'maximize', 'unmaximize'],
  ['fullScreen', 'enter-full-screen', 'leave-full-screen'],
  ['focused', 'focus', 'blur'],
];

/**
 * Each side is filled in separately, so a window with only a width of 1000 becomes 1000 × 600.
 */
const DEFAULT_SIZE = { width: 800, height: 600 };
/**
 * In pixels. Chromium replaces the window's icon whenever the title changes. Our icon must then be sent again, so it is
 * kept small.
 */
const LARGEST_ICON = 128;

/**
 * Controls a window, but not the page in it. Each method except `focus` updates `state` at once, so that getters return
 * the new values even before the native window has opened.
 */
export class DesktopWindow extends EventEmitter {
  /**
   * What the host has asked for, corrected by what the native window reports.
   */
  protected state: NativeWindowState;
  private native: NativeWindow | null = null;
  /**
   * Work for the native window, oldest first. It's used only until `adopt` empties it.
   */
  private waiting: ((native: NativeWindow) => void)[] = [];
  private title: string;
  private isOnTop = false;
  private isFocusableWindow = true;
  protected readonly isMaximizable: boolean;

  constructor(options: BrowserWindowConstructorOptions) {
    super();
    // Removes the limit on listeners, so that Node prints no warning when a host adds many.
    this.setMaxListeners(0);
    const { width = DEFAULT_SIZE.width, height = DEFAULT_SIZE.height } = options;
    const bounds = { ...this.centreFor({ width, height }, options.parent), width, height };
    // A position counts only if both coordinates are given. With just one of them, the window
    // stays centred.
    if (options.x !== undefined && options.y !== undefined) Object.assign(bounds, { x: options.x, y: options.y });
    this.state = { bounds, visible: false, minimized: false, maximized: false, fullScreen: false, focused: false };
    this.title = options.title ?? '';
    this.isMaximizable = options.maximizable !== false && options.resizable !== false;
    // Must come last, because it reads `state` and `title`. Its work is the first in the queue, so
    // whatever the host sets later overrides these options.
    this.dress(options);
  }

  private dress(options: BrowserWindowConstructorOptions): void {
    const { bounds } = this.state;
    const hasFrame = options.frame !== false && !(options.titleBarStyle && options.titleBarStyle !== 'default');
    const { minWidth, minHeight } = options;
    const { width, height } = bounds;
    // `bounds` is the object from the constructor, and a later `setBounds` queues its own work
    // after this. The title, however, is read when the work runs, so it's already the newest one.
    this.withNative((native) => {
      native.setFrame(hasFrame);
      native.setBounds(bounds);
      native.setTitle(this.title);
      if (options.resizable === false) {
        // Equal smallest and largest sizes are what makes the window impossible to resize.
        native.setSizeLimits({ minWidth: width, minHeight: height, maxWidth: width, maxHeight: height });
      } else native.setSizeLimits({ minWidth, minHeight });
    });
    if (options.alwaysOnTop) this.setAlwaysOnTop(true);
    if (options.skipTaskbar) this.setSkipTaskbar(true);
    if (options.focusable === false) this.setFocusable(false);
    if (options.icon) this.setIcon(options.icon);
  }

  /**
   * Centres in the parent, or in the primary display's work area if there is no parent. An 800 ×
   * 600 window in an area of 1920 × 1080 at 0, 0 gets x = 560 and y = 240. A width of 2000 would
   * give -40, which is raised to 0 so that the left edge stays on the screen.
   */
  private centreFor(size: { width: number; height: number }, parent: unknown): { x: number; y: number } {
    const area = parent instanceof DesktopWindow ? parent.state.bounds : screen.getPrimaryDisplay().workArea;
    const middle = (start: number, room: number, length: number) =>
      Math.max(Math.round(start + (room - length) / 2), 0);
    return { x: middle(area.x, area.width, size.width), y: middle(area.y, area.height, size.height) };
  }

  protected adopt(native: NativeWindow): void {
    this.native = native;
    // Listens before the queued work runs, so that changes caused by this work are noticed too.
    native.onStateChanged((state, before) => this.onNativeState(state, before));
    for (const work of this.waiting.splice(0)) work(native);
  }

  /**
   * Runs the work at once if the native window exists, and otherwise keeps it for `adopt`. If the
   * window never opens, the work never runs.
   */
  protected withNative(work: (native: NativeWindow) => void): void {
    if (this.native) work(this.native);
    else this.waiting.push(work);
  }

  /**
   * Copies only the values that have changed in the native window. The host may have just set the others, so
   * `this.state` may be newer.
   */
  private onNativeState(state: NativeWindowState, before: NativeWindowState): void {
    for (const [flag, on, off] of flagEvents) {
      // Suppose the host has just called `maximize`, and a report about focus arrives in which
      // `maximized` is still false. It's false in `before` too, so the host's newer value is kept.
      if (state[flag] === before[flag]) continue;
      this.state[flag] = state[flag];
      // The flag is stored first, so that a listener gets the new value from the getters. A
      // listener may also destroy the window, so this is checked again for each event.
      if (!this.isDestroyed()) this.emit(state[flag] ? on : off, createEvent());
    }
    const [now, old] = [state.bounds, before.bounds];
    const hasMoved = now.x !== old.x || now.y !== old.y;
    const isResized = now.width !== old.width || now.height !== old.height;
    if (!hasMoved && !isResized) return;
    this.state.bounds = now;
    // A hidden window's new bounds are stored, but cause no events.
    if (this.isDestroyed() || !this.state.visible) return;
    for (const name of [...(isResized ? ['resize', 'resized'] : []), ...(hasMoved ? ['move', 'moved'] : [])]) {
      this.emit(name, createEvent());
    }
  }

  isDestroyed(): boolean {
    return false;
  }

  show(): void {
    this.state.visible = true;
    // Showing also ends the minimised state. Otherwise `isVisible` would stay false.
    this.state.minimized = false;
    this.withNative((native) => native.show(this.isFocusableWindow));
  }
  showInactive(): void {
    this.state.visible = true;
    this.withNative((native) => native.show(false));
  }
  hide(): void {
    this.state.visible = false;
    this.state.focused = false;
    this.withNative((native) => native.hide());
  }
  focus(): void {
    // `focused` isn't set here, because the window manager may refuse. It changes when the native
    // window reports the focus.
    if (this.state.visible) this.withNative((native) => native.focus());
  }
  minimize(): void {
    this.state.minimized = true;
    this.withNative((native) => native.minimize());
  }
  maximize(): void {
    this.state.maximized = true;
    // Maximising shows a hidden window, and `show` must reach the native window first.
    if (!this.state.visible) this.show();
    this.withNative((native) => native.maximize());
  }
  unmaximize(): void {
    if (!this.state.maximized) return;
    this.state.maximized = false;
    this.withNative((native) => native.restore());
  }
  restore(): void {
    // Undoes one step at a time: a window that is both minimised and maximised stays maximised
    // after the first call.
    if (this.state.minimized) this.state.minimized = false;
    else this.state.maximized = false;
    this.withNative((native) => native.restore());
  }
  setFullScreen(on: boolean): void {
    this.state.fullScreen = on;
    this.withNative((native) => native.setFullScreen(on));
  }
  moveTop(): void {
    this.withNative((native) => native.moveTop());
  }
  isVisible = (): boolean => this.state.visible && !this.state.minimized;
  isFocused = (): boolean => this.state.focused;
  isMinimized = (): boolean => this.state.minimized;
  isMaximized = (): boolean => this.state.maximized;
  isFullScreen = (): boolean => this.state.fullScreen;
  isNormal = (): boolean => !this.state.minimized && !this.state.maximized && !this.state.fullScreen;

  setBounds(bounds: Partial<Rectangle>): void {
    this.state.bounds = { ...this.state.bounds, ...bounds };
    // Kept in a constant because the work may run later, when `state.bounds` could already be
    // another object.
    const wanted = this.state.bounds;
    this.withNative((native) => native.setBounds(wanted));
  }
  /**
   * Returns a copy, so that callers can't change `state` through it.
   */
  getBounds = (): Rectangle => ({ ...this.state.bounds });
  getNormalBounds = (): Rectangle => ({ ...(this.native?.normalBounds ?? this.state.bounds) });
  /** Same as `getBounds`, because all sizes and positions here exclude the window manager's frame. */
  getContentBounds = (): Rectangle => this.getBounds();
  setContentSize = (width: number, height: number): void => this.setBounds({ width, height });
  setMinimumSize = (minWidth: number, minHeight: number): void =>
    this.withNative((native) => native.setSizeLimits({ minWidth, minHeight }));
  setPosition = (x: number, y: number): void => this.setBounds({ x, y });
  center(): void {
    // Passes no parent, so even a child window is centred on the primary display.
    this.setBounds(this.centreFor(this.state.bounds, null));
  }

  setTitle(title: string): void {
    this.title = title;
    this.withNative((native) => native.setTitle(title));
  }
  getTitle = (): string => this.title;

  setAlwaysOnTop(on: boolean, _level?: string): void {
    if (this.isOnTop === on) return;
    this.isOnTop = on;
    this.withNative((native) => native.setAlwaysOnTop(on));
  }
  isAlwaysOnTop = (): boolean => this.isOnTop;
  setSkipTaskbar = (on: boolean): void => this.withNative((native) => native.setSkipTaskbar(on));
  setVisibleOnAllWorkspaces = (on: boolean): void => this.withNative((native) => native.setOnAllWorkspaces(on));
  setFocusable(on: boolean): void {
    // Remembered as well as sent, because `show` uses it to decide whether the window takes the
    // focus.
    this.isFocusableWindow = on;
    this.withNative((native) => native.setFocusable(on));
  }
  isFocusable = (): boolean => this.isFocusableWindow;
  setIgnoreMouseEvents = (on: boolean): void => this.withNative((native) => native.setClickThrough(on));
  setShape = (areas: Rectangle[]): void => this.withNative((native) => native.setShape(areas));
  flashFrame = (on: boolean): void => this.withNative((native) => native.setUrgent(on));

  setIcon(icon: string | NativeImage): void {
    const given = typeof icon === 'string' ? nativeImage.createFromPath(icon) : icon;
    if (given.isEmpty()) return;
    // An icon 256 pixels wide is reduced to 128, while one of exactly 128 is left as it is.
    const image = given.getSize().width > LARGEST_ICON ? given.resize({ width: LARGEST_ICON }) : given;
    const { width, height } = image.getSize();
    const rgba = swapRedAndBlue(image.toBitmap());
    this.withNative((native) => native.setIcon([{ width, height, rgba }]));
  }

  /**
   * The id is 0 until the native window has opened, so callers that need the real one must wait.
   */
  getMediaSourceId = (): string => `window:${this.native?.id ?? 0}:0`;
  getNativeWindowHandle(): Buffer {
    // Four bytes with the lowest first: the id 258 becomes 2, 1, 0, 0.
    const handle = Buffer.alloc(4);
    handle.writeUInt32LE(this.native?.id ?? 0);
    return handle;
  }

  // These functions do something only on macOS or Windows.
  setProgressBar(_progress: number): void {}
  setOverlayIcon(_image: unknown, _description: string): void {}
  removeMenu(): void {}
  setWindowButtonVisibility(_on: boolean): void {}
  setContentProtection(_on: boolean): void {}
}

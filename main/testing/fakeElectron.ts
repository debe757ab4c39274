/*
 * Imitates parts of `electron` with event emitters, plain fields and `vi.fn` mocks instead of real
 * windows, dialogs and sessions. Creating a window adds it to `BrowserWindow.all` and announces it
 * through `app`, and destroying it takes it out again, so lookups by page, id or focus find open
 * windows only. Tests set the state of the pretended system directly, for example `focused`,
 * `screen.displays` or `systemIsDark`. This state lives as long as the module, and
 * `resetFakeElectron` clears a part of it.
 */
import { EventEmitter } from 'node:events';
import { tmpdir } from 'node:os';
import { vi } from 'vitest';

/**
 * Replaces `electron` in tests that need no real windows: `vi.mock('electron', () =>
 * import('../testing/fakeElectron'))`. Calls such as `close` emit their own events. Tests must emit all other events
 * themselves.
 */
class FakeWebContents extends EventEmitter {
  static nextId = 1;
  /**
   * Ids keep counting up after `resetFakeElectron`, so a test should read the id from the page
   * instead of expecting a fixed number.
   */
  readonly id = FakeWebContents.nextId++;
  readonly sent: unknown[][] = [];
  loading = false;
  /**
   * Keeps each message as one array with the channel first: `send('a', 1)` adds `['a', 1]` to
   * `sent`.
   */
  send = (...message: unknown[]) => this.sent.push(message);
  isLoading = () => this.loading;
  isDestroyed = () => false;
  isCrashed = () => false;
  getURL = () => 'file:///app/dist/app.html';
  loadURL = vi.fn(async (_address: string) => {});
  reload = vi.fn();
  toggleDevTools = vi.fn();
  setWindowOpenHandler = vi.fn();
  executeJavaScript = vi.fn(async (_code: string): Promise<unknown> => undefined);
}

export const webContents = {
  fromId: (id: number) => BrowserWindow.all.find((win) => win.webContents.id === id)?.webContents,
};

interface Bounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

export class BrowserWindow extends EventEmitter {
  static all: BrowserWindow[] = [];
  static getAllWindows = () => BrowserWindow.all;
  static getFocusedWindow = () => BrowserWindow.all.find((win) => win.focused) ?? null;
  static fromWebContents = (page: unknown) => BrowserWindow.all.find((win) => win.webContents === page) ?? null;
  static nextId = 1;

  readonly id = BrowserWindow.nextId++;
  readonly webContents = new FakeWebContents();
  visible = false;
  minimized = false;
  focused = false;
  fullScreen = false;
  maximized = false;
  destroyed = false;
  title: string;
  bounds: Bounds;

  constructor(readonly options: Record<string, unknown> = {}) {
    super();
    this.title = String(options.title ?? '');
    // Missing values get defaults one by one: `{ width: 300 }` gives a window of 300 × 600 at 0,
    // 0.
    const { x = 0, y = 0, width = 800, height = 600 } = options as Partial<Bounds>;
    this.bounds = { x, y, width, height };
    BrowserWindow.all.push(this);
    // Must stay last in the constructor: listeners run at once and get a window that already has
    // its page, its bounds and its place in `all`. The empty object takes the place of the event.
    app.emit('browser-window-created', {}, this);
  }

  loadURL = vi.fn(async (_address: string) => {});
  loadFile = vi.fn(async (_path: string) => {});
  setWindowButtonVisibility = vi.fn();
  removeMenu = vi.fn();
  setProgressBar = vi.fn();
  setAlwaysOnTop = vi.fn();
  setVisibleOnAllWorkspaces = vi.fn();
  setContentProtection = vi.fn();
  setMinimumSize = vi.fn();
  setBackgroundColor = vi.fn();
  setIgnoreMouseEvents = vi.fn();
  setShape = vi.fn();
  setFocusable = vi.fn();
  moveTop = vi.fn();
  center = vi.fn();
  isFocusable = () => true;
  isAlwaysOnTop = () => this.options.alwaysOnTop === true;
  getMediaSourceId = () => `window:${this.id}:0`;
  getContentBounds = () => this.bounds;
  setBounds = (bounds: Partial<Bounds>) => {
    // Makes a new object, so bounds that a caller read earlier don't change. Sides that aren't
    // given stay: `setContentSize(300, 200)` keeps `x` and `y`.
    this.bounds = { ...this.bounds, ...bounds };
  };
  setContentSize = (width: number, height: number) => this.setBounds({ width, height });
  showInactive = () => this.show();
  isDestroyed = () => this.destroyed;
  isVisible = () => this.visible;
  isMinimized = () => this.minimized;
  isFocused = () => this.focused;
  isFullScreen = () => this.fullScreen;
  getTitle = () => this.title;
  getBounds = () => this.bounds;
  getNormalBounds = () => this.bounds;
  setTitle = (title: string) => {
    this.title = title;
  };
  /**
   * Changes this window only and emits nothing. To move the focus, a test must also clear
   * `focused` on the other window, because `getFocusedWindow` returns the oldest window that has
   * it.
   */
  focus = () => {
    this.focused = true;
  };
  show = () => {
    this.visible = true;
    this.emit('show');
  };
  hide = () => {
    this.visible = false;
    this.emit('hide');
  };
  minimize = () => {
    this.minimized = true;
  };
  restore = () => {
    this.minimized = false;
  };
  isMaximized = () => this.maximized;
  maximize = () => {
    this.maximized = true;
  };
  unmaximize = () => {
    this.maximized = false;
  };
  setFullScreen = (on: boolean) => {
    this.fullScreen = on;
    this.emit(on ? 'enter-full-screen' : 'leave-full-screen');
  };
  /** Closes the window like the user or the system would. Returns false when a listener has prevented it. */
  close = (): boolean => {
    const event = cancellable();
    // Listeners run synchronously inside `emit`, so their decision is known on the next line. A
    // listener that calls `preventDefault` later has no effect.
    this.emit('close', event);
    if (!event.defaultPrevented) this.destroy();
    return event.defaultPrevented === false;
  };
  destroy = () => {
    // Keeps `closed` from being emitted twice, for example when a `close` listener destroys the
    // window itself and `close` then calls this again.
    if (this.destroyed) return;
    this.destroyed = true;
    this.visible = false;
    // Replaces the array instead of changing it, so a loop over `getAllWindows()` can close
    // windows without skipping any. This happens before `closed`, whose listeners therefore no
    // longer find the window in the list.
    BrowserWindow.all = BrowserWindow.all.filter((win) => win !== this);
    this.emit('closed');
    this.webContents.emit('destroyed');
  };
}

/**
 * Creates an event whose default action can be prevented. `preventDefault` changes the object it
 * is called on, so a copy such as `{ ...cancellable(), url }` works with its own flag, but the
 * method can't be called detached from its event.
 */
export function cancellable() {
  return {
    defaultPrevented: false,
    preventDefault() {
      this.defaultPrevented = true;
    },
  };
}

class FakeApp extends EventEmitter {
  hasLock = true;
  requestSingleInstanceLock = () => this.hasLock;
  isReady = () => false;
  isDefaultProtocolClient = () => false;
  setAsDefaultProtocolClient = () => true;
  setAppUserModelId = vi.fn();
  disableHardwareAcceleration = vi.fn();
  getGPUFeatureStatus = () => ({ video_decode: 'enabled' });
  isPackaged = false;
  commandLine = { getSwitchValue: () => '' };
  version = '1.0.154';
  userData = tmpdir();
  getVersion = () => this.version;
  getLocale = () => 'en-GB';
  getAppPath = () => '/nowhere';
  /**
   * Gives the same folder for each name. A test that writes files can put its own folder into
   * `userData`.
   */
  getPath = (_name: string) => this.userData;
  hide = vi.fn();
  isHidden = () => false;
  relaunch = vi.fn();
  getLoginItemSettings = vi.fn((_options?: { path?: string }) => ({ openAtLogin: false }));
  setLoginItemSettings = vi.fn((_settings: { openAtLogin: boolean }) => {});
  /** Emits `before-quit`, and then `will-quit` unless a listener has prevented the quit. */
  quit = vi.fn(() => {
    const event = cancellable();
    this.emit('before-quit', event);
    // Windows aren't closed between the two events, and preventing `will-quit` has no effect here.
    if (!event.defaultPrevented) this.emit('will-quit', cancellable());
  });
}

export const app = new FakeApp();

interface FakeDisplay {
  workArea: Bounds;
  id?: number;
  bounds?: Bounds;
  size?: { width: number; height: number };
  scaleFactor?: number;
}
const wholeScreen = { x: 0, y: 0, width: 1600, height: 900 };
const onlyDisplay: FakeDisplay = {
  id: 1,
  scaleFactor: 1,
  size: wholeScreen,
  bounds: wholeScreen,
  workArea: wholeScreen,
};

export const screen = Object.assign(new EventEmitter(), {
  displays: [onlyDisplay],
  cursor: { x: 0, y: 0 },
  // Reads `displays` at the time of the call, so a test can replace the whole array.
  getAllDisplays: () => screen.displays,
  getPrimaryDisplay: () => screen.displays[0],
  getCursorScreenPoint: () => ({ ...screen.cursor }),
  /** Returns the display that contains this point, or the first one. */
  getDisplayNearestPoint: ({ x, y }: { x: number; y: number }) =>
    screen.displays.find(({ workArea, bounds = workArea }) => {
      // The right and bottom edges don't belong to a display. With a display 1600 wide at 0 and
      // another starting at 1600, the point at x = 1600 is on the second one.
      const [across, down] = [x - bounds.x, y - bounds.y];
      return across >= 0 && down >= 0 && across < bounds.width && down < bounds.height;
    }) ?? screen.displays[0],
  // Decides by the centre of the rectangle, not by the largest overlap. With x = 1500 and a width
  // of 400 the centre is at 1700, outside a display that ends at 1600.
  getDisplayMatching: ({ x, y, width, height }: Bounds) =>
    screen.getDisplayNearestPoint({ x: x + width / 2, y: y + height / 2 }),
});

class FakeImage {
  template = false;
  size: unknown = null;
  constructor(readonly path: string) {}
  static missing: string[] = [];
  /**
   * Compares only the end of the path, so a test can give a file name without its folder.
   */
  isEmpty = () => FakeImage.missing.some((name) => this.path.endsWith(name));
  setTemplateImage = (on: boolean) => {
    this.template = on;
  };
  /**
   * Returns the same image, so the requested size can be read from the object that the code under
   * test keeps.
   */
  resize = (size: unknown) => {
    this.size = size;
    return this;
  };
}

export const nativeImage = {
  /** Sets the names of image files that can't be read. */
  setMissing: (names: string[]) => {
    FakeImage.missing = names;
  },
  createFromPath: (path: string) => new FakeImage(path),
  createEmpty: () => new FakeImage(''),
};

export class Tray extends EventEmitter {
  static made = 0;
  constructor(readonly image: unknown) {
    super();
    Tray.made += 1;
  }
  isDestroyed = () => false;
  setToolTip = vi.fn();
  setTitle = vi.fn();
  setContextMenu = vi.fn();
  popUpContextMenu = vi.fn();
}

export const Menu = {
  // Keeps the template as it was given, so a test can look up an item in it and call its
  // functions.
  buildFromTemplate: (template: object[]) => ({ template, popup: vi.fn(), getMenuItemById: () => null }),
  setApplicationMenu: vi.fn(),
  getApplicationMenu: () => null,
};
export const autoUpdater = Object.assign(new EventEmitter(), {
  setFeedURL: vi.fn(),
  checkForUpdates: vi.fn(),
  quitAndInstall: vi.fn(),
});
export const net = { isOnline: () => true };
export const globalShortcut = { register: vi.fn(() => true), unregister: vi.fn() };

class FakeTheme extends EventEmitter {
  systemIsDark = false;
  private source = 'system';
  get themeSource() {
    return this.source;
  }
  set themeSource(source: string) {
    this.source = source;
    // Emitted on each assignment, even if the source stays the same. A change of `systemIsDark`
    // emits nothing, so the test must emit `updated` itself.
    this.emit('updated');
  }
  get shouldUseDarkColors() {
    return this.source === 'system' ? this.systemIsDark : this.source === 'dark';
  }
}

export const nativeTheme = new FakeTheme();
export const powerMonitor = Object.assign(new EventEmitter(), { getSystemIdleTime: () => 0 });

type RequestHandler = (event: unknown, ...values: unknown[]) => unknown;

class FakeIpcMain extends EventEmitter {
  /**
   * Holds the handlers of requests, apart from the message listeners, which use the emitter.
   * `fromPage` looks here first and emits a message only if the channel has no handler.
   */
  readonly requests = new Map<string, RequestHandler>();
  /** Like Electron, allows only one handler for each channel. */
  handle = (channel: string, handler: RequestHandler) => {
    if (this.requests.has(channel)) throw new Error(`a second handler for ${channel}`);
    this.requests.set(channel, handler);
  };
  removeHandler = (channel: string) => void this.requests.delete(channel);
}

export const ipcMain = new FakeIpcMain();
const fakeSession = () =>
  Object.assign(new EventEmitter(), {
    webRequest: { onHeadersReceived: vi.fn() },
    clearCache: vi.fn(async () => {}),
    clearStorageData: vi.fn(async () => {}),
    setPermissionRequestHandler: vi.fn(),
    setPermissionCheckHandler: vi.fn(),
  });
const partitions = new Map<string, ReturnType<typeof fakeSession>>();

export const session = {
  defaultSession: fakeSession(),
  fromPartition(name: string) {
    // The same name gives the same session again, so a test can inspect the mocks that the code
    // under test has called.
    const partition = partitions.get(name) ?? fakeSession();
    partitions.set(name, partition);
    return partition;
  },
};
/**
 * Both message boxes answer at once with 0, the index of the first button. A test that needs
 * another choice must change the mock's result.
 */
export const dialog = {
  showMessageBox: vi.fn(async (..._given: object[]) => ({ response: 0 })),
  showMessageBoxSync: vi.fn(() => 0),
};
export const shell = { openExternal: vi.fn(async () => {}), trashItem: vi.fn(async (_path: string) => {}) };
export const clipboard = { writeText: vi.fn() };
export const protocol = { registerSchemesAsPrivileged: vi.fn() };

/**
 * Drops the windows without emitting `closed`. Request handlers, partitions, the theme and the
 * recorded calls of mocks stay as they are.
 */
export function resetFakeElectron(): void {
  app.removeAllListeners();
  powerMonitor.removeAllListeners();
  screen.removeAllListeners();
  BrowserWindow.all = [];
  Tray.made = 0;
}

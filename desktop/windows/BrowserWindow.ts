import type { BaseWindow, BrowserWindowConstructorOptions } from 'electron';
import { app } from '../app/app';
import { setWindowLifecycle } from '../lifecycle';
import { DisconnectedError } from './chromium/DevToolsConnection';
import type { OpenedWindow } from './chromium/WindowPool';
import { backgroundOf } from './contents/backgroundOf';
import { handleFileInputs } from './contents/handleFileInputs';
import { PageClosing } from './contents/PageClosing';
import { createEvent } from './createEvent';
import { DesktopWindow } from './DesktopWindow';
import { session, stopAllSessions } from './session';
import { throwLater } from './throwLater';
import { WebContents } from './WebContents';

let lastId = 0;
const windows = new Map<number, BrowserWindow>();

/** Milliseconds. If the page hasn't painted anything after this time, the window is shown anyway. */
const LONGEST_WAIT_FOR_PAINT = 400;

export class BrowserWindow extends DesktopWindow {
  readonly id = ++lastId;
  readonly webContents: WebContents;
  private readonly closing: PageClosing;
  private readonly children = new Set<BrowserWindow>();
  private readonly parent: BrowserWindow | undefined;
  private isEnded = false;

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super(options);
    const preferences = options.webPreferences ?? {};
    const store =
      (preferences.session as unknown as typeof session.defaultSession | undefined) ??
      session.fromPartition(preferences.partition ?? '');
    const opened = store.openWindow();
    this.webContents = new WebContents(store, preferences, opened);
    this.closing = new PageClosing(this.webContents, opened, () => this.close());
    opened.then((window) => this.onOpened(window, options)).catch((error) => this.onFailed(error));
    windows.set(this.id, this);
    this.parent = options.parent as unknown as BrowserWindow | undefined;
    this.parent?.children.add(this);
    this.parent?.withNative((native) => this.withNative((own) => own.setParent(native)));
    this.watchPage();
    this.watchState(preferences.backgroundThrottling !== false);
    if (options.show !== false) this.showWhenPainted();
    app.emit('browser-window-created', createEvent(), this);
  }

  private onOpened(window: OpenedWindow, options: BrowserWindowConstructorOptions): void {
    const color = backgroundOf(options);
    if (color) window.session.tell('Emulation.setDefaultBackgroundColorOverride', { color });
    if (this.isEnded) return;
    void handleFileInputs(window.session, this as unknown as BaseWindow);
    this.adopt(window.native);
  }

  private onFailed(error: unknown): void {
    this.end();
    // If the window couldn't open because the browser has ended, the host already knows this. Only other errors are
    // reported.
    if (!(error instanceof DisconnectedError)) throwLater(error);
  }

  private watchPage(): void {
    const contents = this.webContents;
    // Chromium writes the page's new title to the window, perhaps only after the host has set another title. So the
    // host's title is written again a moment later.
    const writeTitleAgain = () => {
      setTimeout(() => !this.isEnded && this.setTitle(this.getTitle()), 100).unref();
    };
    contents.on('painted', () => !this.isVisible() && this.emit('ready-to-show', createEvent()));
    contents.on('page-title-updated', (_event, title: string, isExplicit: boolean) => {
      const event = createEvent();
      this.emit('page-title-updated', event, title, isExplicit);
      const wanted = event.defaultPrevented ? this.getTitle() : title;
      this.setTitle(wanted);
      if (event.defaultPrevented) writeTitleAgain();
    });
    // If a page has no title, Chromium uses the page's address as the window's title, and emits no event. So the
    // window's own title is written again after each load.
    contents.on('did-finish-load', writeTitleAgain);
    contents.on('unresponsive', () => this.emit('unresponsive', createEvent()));
    contents.on('title-bar-dragged', ({ x, y }: { x: number; y: number }) => {
      if (!this.isMaximized() && !this.isFullScreen()) this.setPosition(Math.round(x), Math.round(y));
    });
    contents.on('title-bar-double-clicked', () => {
      if (this.isMaximized()) this.unmaximize();
      else if (this.isMaximizable) this.maximize();
    });
    contents.on('close-wanted', () => this.close());
    contents.once('destroyed', () => this.end());
  }

  private watchState(sleepsUnseen: boolean): void {
    this.on('focus', () => app.emit('browser-window-focus', createEvent(), this));
    this.on('blur', () => app.emit('browser-window-blur', createEvent(), this));
    // `restore` doesn't mean that the window is visible, because hiding a minimised window emits this event too.
    for (const name of ['hide', 'minimize', 'show', 'restore', 'focus']) {
      this.on(name, () => this.webContents.setReachable(this.isVisible()));
    }
    if (sleepsUnseen) return;
    for (const name of ['hide', 'minimize', 'show', 'restore']) {
      this.on(name, () => void this.webContents.stayAwake(!this.isVisible()));
    }
    // A new window is still hidden, so its page must not believe that it has the focus.
    void this.webContents.stayAwake(true);
  }

  /**
   * Shows the window when its page has painted, but after `LONGEST_WAIT_FOR_PAINT` at the latest. `isVisible` returns
   * true from the start.
   */
  private showWhenPainted(): void {
    this.state.visible = true;
    const show = () => {
      clearTimeout(timer);
      this.webContents.off('painted', show);
      if (this.state.visible && !this.isEnded) this.show();
    };
    const timer = setTimeout(show, LONGEST_WAIT_FOR_PAINT);
    this.webContents.once('painted', show);
  }

  setEnabled = (on: boolean): void => this.webContents.ignoreInput(!on);

  loadURL: WebContents['loadURL'] = (url) => this.webContents.loadURL(url);
  loadFile: WebContents['loadFile'] = (path, options) => this.webContents.loadFile(path, options);
  reload = (): void => this.webContents.reload();
  capturePage: WebContents['capturePage'] = (area) => this.webContents.capturePage(area);
  setBackgroundColor(color: string): void {
    this.webContents.setBackgroundColor(backgroundOf({ backgroundColor: color }));
  }

  /** Closes the window, unless the page or a listener for `close` prevents this. */
  close(): void {
    if (this.isEnded || this.closing.isUnderWay) return;
    const event = createEvent();
    this.emit('close', event);
    if (!event.defaultPrevented && !this.isEnded) void this.closing.close();
  }

  destroy(): void {
    if (this.isEnded) return;
    this.closing.closeAtOnce();
    this.end();
  }

  override isDestroyed(): boolean {
    return this.isEnded;
  }

  /** Closes the window. Resolves with false when the host or the page prevents this. */
  async closes(): Promise<boolean> {
    this.close();
    return this.isEnded || (this.closing.isUnderWay && (await this.closing.result));
  }

  private end(): void {
    if (this.isEnded) return;
    if (this.state.focused) this.emit('blur', createEvent());
    this.isEnded = true;
    this.hide();
    windows.delete(this.id);
    this.parent?.children.delete(this);
    for (const child of [...this.children]) child.destroy();
    this.emit('closed', createEvent());
    if (windows.size === 0) app.lastWindowClosed();
  }

  static getAllWindows = (): BrowserWindow[] => [...windows.values()];
  static getFocusedWindow = (): BrowserWindow | null =>
    BrowserWindow.getAllWindows().find((window) => window.isFocused()) ?? null;
  static fromWebContents = (contents: unknown): BrowserWindow | null =>
    BrowserWindow.getAllWindows().find((window) => window.webContents === contents) ?? null;
}

setWindowLifecycle({
  async prepare() {
    // Starts the browser early if there is a display. Without one, as in tests, the browser starts only when it is
    // needed.
    if (process.env.DISPLAY) await session.defaultSession.prepare();
  },
  async closeAll() {
    const results = await Promise.all(BrowserWindow.getAllWindows().map((window) => window.closes()));
    return results.every(Boolean);
  },
  endProcesses: stopAllSessions,
});

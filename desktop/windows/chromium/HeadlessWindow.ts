/*
 * Imitates a native window in memory. The operations that have an effect go through `change`,
 * which replaces `state` and passes the new and the previous state to the listeners. The focus is
 * shared by all instances through a static field, so focusing one window takes the focus from
 * another. `setBounds` updates `state` at once and doesn't wait for Chromium to follow.
 */
import type { Rectangle } from 'electron';
import type { NativeWindow, NativeWindowState } from '../../x11/NativeWindow';
import type { DevToolsSession } from './DevToolsConnection';

type StateListener = (state: NativeWindowState, before: NativeWindowState) => void;

/**
 * A window for systems without an X server, as in tests. Only its position and size are sent to Chromium. Other changes
 * are stored in `state` or ignored.
 */
export class HeadlessWindow implements NativeWindow {
  readonly id = 0;
  state: NativeWindowState = {
    bounds: { x: 0, y: 0, width: 800, height: 600 },
    visible: false,
    minimized: false,
    maximized: false,
    fullScreen: false,
    focused: false,
  };
  private static focused: HeadlessWindow | null = null;
  private readonly stateListeners = new Set<StateListener>();

  constructor(
    private readonly browser: DevToolsSession,
    private readonly targetId: string,
    page: DevToolsSession,
  ) {
    // Releases the shared focus when the page has gone. `state` stays as it is, and no listener is
    // called.
    page.once('disconnected', () => {
      if (HeadlessWindow.focused === this) HeadlessWindow.focused = null;
    });
  }

  /** Maximising changes no size here. */
  get normalBounds(): Rectangle {
    return this.state.bounds;
  }

  /**
   * Makes a new object, so `before` keeps the old values. Listeners are called even if the values
   * are equal. The copied list lets a listener remove itself during the call.
   */
  private change(change: Partial<NativeWindowState>): void {
    const before = this.state;
    this.state = { ...before, ...change };
    for (const listener of [...this.stateListeners]) listener(this.state, before);
  }

  setBounds(bounds: Partial<Rectangle>): void {
    // Missing fields keep their values: `{ width: 1000 }` on the initial bounds gives 1000 × 600
    // at 0, 0.
    this.change({ bounds: { ...this.state.bounds, ...bounds } });
    void this.tellBrowser(this.state.bounds).catch(() => {});
  }

  /**
   * Sends the window's position and size to Chromium. The size is that of the page, without the frame that Chromium
   * draws around it.
   */
  private async tellBrowser({ x: left, y: top, width, height }: Rectangle): Promise<void> {
    const { windowId } = await this.browser.send('Browser.getWindowForTarget', { targetId: this.targetId });
    await this.browser.send('Browser.setWindowBounds', { windowId, bounds: { left, top } });
    await this.browser.send('Browser.setContentsSize', { windowId, width, height });
  }

  show(activate: boolean): void {
    this.change({ visible: true, minimized: false });
    if (activate) this.focus();
  }

  hide(): void {
    // Comes first, so that listeners don't see the window hidden while it still has the focus.
    this.blur();
    this.change({ visible: false });
  }

  focus(): void {
    // The other window's listeners hear of the loss before this window reports its focus.
    if (HeadlessWindow.focused !== this) HeadlessWindow.focused?.blur();
    HeadlessWindow.focused = this;
    if (!this.state.focused) this.change({ focused: true });
  }

  private blur(): void {
    if (HeadlessWindow.focused === this) HeadlessWindow.focused = null;
    if (this.state.focused) this.change({ focused: false });
  }

  minimize(): void {
    this.blur();
    this.change({ minimized: true });
  }
  maximize(): void {
    this.change({ maximized: true, minimized: false });
  }
  restore(): void {
    // A maximized window that is then minimized has both flags set. The first `restore` clears
    // `minimized` and leaves it maximized, and the second clears `maximized`.
    this.change(this.state.minimized ? { minimized: false } : { maximized: false });
  }
  setFullScreen(on: boolean): void {
    this.change({ fullScreen: on });
  }

  /**
   * The methods from here to `moveTop` accept a call and leave no trace in `state`.
   */
  setSizeLimits(): void {}
  setFrame(): void {}
  setTitle(): void {}
  setIcon(): void {}
  setAlwaysOnTop(): void {}
  setSkipTaskbar(): void {}
  setOnAllWorkspaces(): void {}
  setParent(): void {}
  setKind(): void {}
  setUrgent(): void {}
  setClickThrough(): void {}
  setShape(): void {}
  setFocusable(): void {}
  moveTop(): void {}

  onStateChanged(listener: StateListener): () => void {
    this.stateListeners.add(listener);
    return () => this.stateListeners.delete(listener);
  }
}

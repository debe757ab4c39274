import { findNativeWindow } from '../../x11/findNativeWindow';
import type { NativeWindow } from '../../x11/NativeWindow';
import type { ChromiumProcess, OpenedPage } from './ChromiumProcess';
import { HeadlessWindow } from './HeadlessWindow';

export interface OpenedWindow extends OpenedPage {
  native: NativeWindow;
}

/** Milliseconds between using the spare window and opening the next one. The used window must load and appear first. */
const REFILL_DELAY = 250;
/** Like `REFILL_DELAY`, but after the app's first window, which takes longer to load. */
const FIRST_REFILL_DELAY = 1500;

/**
 * Provides hidden windows with an empty page. If `isKeptFull` is true, one is kept ready, so that menus, dialogs and
 * small windows open at once.
 */
export class WindowPool {
  private spare: Promise<OpenedWindow> | null = null;
  private refillDelay = FIRST_REFILL_DELAY;

  constructor(
    private readonly chromium: ChromiumProcess,
    private readonly isKeptFull: boolean,
  ) {}

  /** Returns the spare window, but leaves it in the pool. */
  peek(): Promise<OpenedWindow> {
    return this.spare ?? this.makeSpare();
  }

  prepare(): void {
    if (!this.spare) this.makeSpare();
  }

  private makeSpare(): Promise<OpenedWindow> {
    const spare = this.open();
    this.spare = spare;
    spare.then(
      ({ session }) => session.once('disconnected', () => this.forget(spare)),
      () => this.forget(spare),
    );
    return spare;
  }

  take(): Promise<OpenedWindow> {
    const taken = this.spare ?? this.open();
    this.spare = null;
    setTimeout(() => {
      if (this.isKeptFull && this.chromium.browser.isConnected) this.prepare();
    }, this.refillDelay).unref();
    this.refillDelay = REFILL_DELAY;
    return taken;
  }

  /**
   * Makes Chromium open the database for `localStorage` now. Otherwise, the first page that uses it would have to wait.
   */
  private openStorage({ session }: OpenedPage): void {
    session.tell('Storage.clearDataForOrigin', { origin: 'https://unused.invalid', storageTypes: 'local_storage' });
  }

  private forget(spare: Promise<OpenedWindow>): void {
    if (this.spare === spare) this.spare = null;
  }

  private async open(): Promise<OpenedWindow> {
    const page = await this.chromium.openPage();
    this.openStorage(page);
    const native = this.chromium.isHeadless ? null : await findNativeWindow(page.titleMark);
    native?.hide();
    return { ...page, native: native ?? new HeadlessWindow(this.chromium.browser, page.targetId, page.session) };
  }
}

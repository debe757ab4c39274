import { EventEmitter } from 'node:events';
import { windowLifecycle } from '../lifecycle';
import { createEvent } from '../windows/createEvent';
import { throwLater } from '../windows/throwLater';

/**
 * Milliseconds to wait for the browser processes to end. Without this limit, a browser that hangs would keep the app
 * running.
 */
const LONGEST_END_MS = 6000;

/**
 * In milliseconds. A second signal within this time is ignored, because Ctrl+C may reach the app twice: from the
 * terminal, and from the program that started the app.
 */
const SAME_SIGNAL_MS = 1000;

/** Starts and quits the app, and emits Electron's events for it. */
export class ApplicationLifecycle extends EventEmitter {
  private ready = false;
  private becomeReady = () => {};
  private readonly becameReady = new Promise<void>((resolve) => {
    this.becomeReady = resolve;
  });
  private isQuitting = false;
  private quitAttempt: Promise<void> = Promise.resolve();
  private hasEnded = false;
  private firstSignal = 0;

  constructor() {
    super();
    // Removes the limit for listeners, because many features can listen for the same event.
    this.setMaxListeners(0);
  }

  isReady = (): boolean => this.ready;
  whenReady = (): Promise<void> => this.becameReady;

  /** Starts the browser while the app is still loading. Electron has no such method. */
  startBrowser(): void {
    windowLifecycle()
      ?.prepare()
      // If the browser fails to start, the first window reports the error.
      .catch(() => {});
  }

  /** Called when the app's main module has been loaded. If the app quits before that, it never becomes ready. */
  async start(): Promise<void> {
    await this.quitAttempt;
    if (this.ready || this.hasEnded) return;
    this.tell('will-finish-launching');
    this.startBrowser();
    await this.quitAttempt;
    if (this.hasEnded) return;
    this.ready = true;
    this.tell('ready', createEvent(), {});
    this.becomeReady();
  }

  lastWindowClosed(): void {
    if (this.isQuitting) return;
    if (this.listenerCount('window-all-closed') > 0) this.tell('window-all-closed');
    else this.quit();
  }

  /** Quits the app, unless a listener prevents it or a window stays open. */
  quit(): void {
    if (this.isQuitting) return;
    this.isQuitting = true;
    this.quitAttempt = this.tryToQuit();
  }

  private async tryToQuit(): Promise<void> {
    if (this.isRefused('before-quit') || !(await this.closeWindows()) || this.isRefused('will-quit')) {
      this.isQuitting = false;
      this.firstSignal = 0;
      return;
    }
    await this.end(0);
  }

  private async closeWindows(): Promise<boolean> {
    try {
      return (await windowLifecycle()?.closeAll()) ?? true;
    } catch (error) {
      throwLater(error);
      return true;
    }
  }

  private isRefused(step: 'before-quit' | 'will-quit'): boolean {
    const event = createEvent();
    this.tell(step, event);
    return event.defaultPrevented;
  }

  /**
   * Emits an event. If a listener throws an error, reports the error and continues. Otherwise, a broken listener could
   * make the app impossible to quit.
   */
  private tell(event: string, ...values: unknown[]): void {
    try {
      this.emit(event, ...values);
    } catch (error) {
      throwLater(error);
    }
  }

  /** Ends the app without asking windows or listeners. */
  exit(code = 0): void {
    this.isQuitting = true;
    void this.end(code);
  }

  private async end(code: number): Promise<void> {
    if (this.hasEnded) return;
    this.hasEnded = true;
    this.tell('quit', createEvent(), code);
    setTimeout(() => process.exit(code), LONGEST_END_MS);
    await windowLifecycle()
      ?.endProcesses()
      .catch(() => {});
    process.exit(code);
  }

  /**
   * Resolves at once if the app isn't quitting. During a quit, resolves if the quit is prevented, and never if the app
   * ends.
   */
  protected whenStaying = (): Promise<void> => (this.hasEnded ? new Promise(() => {}) : this.quitAttempt);

  /**
   * The first signal quits the app as if the user had closed it. If the app is still quitting more than a second later,
   * another signal ends the process at once.
   */
  quitOnSignal(): void {
    if (this.firstSignal === 0) {
      this.firstSignal = Date.now();
      this.quit();
    } else if (Date.now() - this.firstSignal > SAME_SIGNAL_MS) process.exit(1);
  }
}

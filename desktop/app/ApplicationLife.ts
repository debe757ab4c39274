import { EventEmitter } from 'node:events';
import { windowLifecycle } from '../lifecycle';
import { createEvent } from '../windows/createEvent';

/** A browser that no longer answers must not keep the application from ending. */
const LONGEST_END_MS = 6000;

/** Ctrl+C reaches a program from the terminal and again from the tool that started it. */
const SAME_SIGNAL_MS = 1000;

/** From the first event to the end of the process. */
export class ApplicationLife extends EventEmitter {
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
    // Every window and feature listens to quit.
    this.setMaxListeners(0);
  }

  isReady = (): boolean => this.ready;
  whenReady = (): Promise<void> => this.becameReady;

  /** Not Electron's: an application that takes long to load may have its browser start meanwhile. */
  startBrowser(): void {
    windowLifecycle()
      ?.prepare()
      // A browser that doesn't start is reported by the first window.
      .catch(() => {});
  }

  /** Begins the application's life, once its own program has been loaded. One that quits meanwhile is never ready. */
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

  /** Called by the windows when the last of them has closed. */
  lastWindowClosed(): void {
    if (this.isQuitting) return;
    if (this.listenerCount('window-all-closed') > 0) this.tell('window-all-closed');
    else this.quit();
  }

  /** Every step can be refused: by a listener, or by a window that stays open. */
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
      reportLater(error);
      return true;
    }
  }

  private isRefused(step: 'before-quit' | 'will-quit'): boolean {
    const event = createEvent();
    this.tell(step, event);
    return event.defaultPrevented;
  }

  /** A listener's fault is reported as any other, but must not leave an application that can't be quit. */
  private tell(event: string, ...values: unknown[]): void {
    try {
      this.emit(event, ...values);
    } catch (error) {
      reportLater(error);
    }
  }

  /** Ends at once: no window and no listener is asked. */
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

  /** Resolves when no quit is under way, or the one that was has been refused. */
  protected whenStaying = (): Promise<void> => (this.hasEnded ? new Promise(() => {}) : this.quitAttempt);

  /** A later signal means that the person won't wait for an orderly end. */
  quitOnSignal(): void {
    if (this.firstSignal === 0) {
      this.firstSignal = Date.now();
      this.quit();
    } else if (Date.now() - this.firstSignal > SAME_SIGNAL_MS) process.exit(1);
  }
}

function reportLater(error: unknown): void {
  queueMicrotask(() => {
    throw error;
  });
}

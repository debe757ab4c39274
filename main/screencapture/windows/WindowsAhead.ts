import type { BrowserWindow } from 'electron';

export interface LoadingWindow {
  window: BrowserWindow;
  /** Its page is there. */
  loaded: Promise<unknown>;
}

const waiting = new WeakSet<BrowserWindow>();

/** Whether this hidden window only waits for its use: nothing may show it before. */
export const isMadeAhead = (window: BrowserWindow): boolean => waiting.has(window);

/** Hidden windows that load their page before anybody needs them, as that takes most of the time until one shows. */
export class WindowsAhead {
  private spares: LoadingWindow[] = [];

  constructor(private readonly open: () => LoadingWindow) {}

  prepare(count = 1): void {
    this.spares = this.spares.filter(({ window }) => !window.isDestroyed());
    while (this.spares.length < count) {
      const spare = this.open();
      waiting.add(spare.window);
      this.spares.push(spare);
    }
  }

  take(): LoadingWindow {
    this.spares = this.spares.filter(({ window }) => !window.isDestroyed());
    const taken = this.spares.shift() ?? this.open();
    waiting.delete(taken.window);
    return taken;
  }

  clear(): void {
    for (const { window } of this.spares.splice(0)) if (!window.isDestroyed()) window.destroy();
  }
}

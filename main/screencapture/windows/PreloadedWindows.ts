import type { BrowserWindow } from 'electron';

export interface LoadingWindow {
  window: BrowserWindow;
  loaded: Promise<unknown>;
}

const waiting = new WeakSet<BrowserWindow>();

/** True for a preloaded window that is not in use yet. It must stay hidden. */
export const isPreloaded = (window: BrowserWindow): boolean => waiting.has(window);

/** Keeps hidden windows with loaded pages ready, because loading takes most of the time until a window can be shown. */
export class PreloadedWindows {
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

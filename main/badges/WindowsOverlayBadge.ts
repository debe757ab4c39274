import type { BrowserWindow } from 'electron';

export class WindowsOverlayBadge {
  constructor(
    readonly win: BrowserWindow,
    readonly style?: unknown,
  ) {}
  async update(_count: number): Promise<void> {}
}

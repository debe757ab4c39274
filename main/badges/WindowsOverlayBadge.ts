import { type BrowserWindow, type NativeImage, nativeImage } from 'electron';
import { BadgeImageGenerator, type BadgeStyle } from './BadgeImageGenerator';

const DESCRIPTION = 'New notification';

/** Shared by all instances, so that a new main window shows the same badge as the previous one. */
let current: NativeImage | null = null;

/** Shows the unread count on the taskbar button of the main window. */
export class WindowsOverlayBadge {
  private win: BrowserWindow | null;
  private readonly images: BadgeImageGenerator;
  private wanted = 0;

  constructor(win: BrowserWindow, style: BadgeStyle = { backgroundColor: 'red', textColor: 'white' }) {
    this.win = win;
    this.images = new BadgeImageGenerator(win, style);
    win.on('closed', () => {
      this.win = null;
    });
    win.on('show', () => this.show(current));
  }

  private show(image: NativeImage | null): void {
    current = image;
    this.win?.setOverlayIcon(image, DESCRIPTION);
  }

  async update(count: number): Promise<void> {
    if (!this.win) throw new Error('The window of the overlay badge has closed.');
    this.wanted = count;
    if (count === 0) return this.show(null);
    const dataUrl = await this.images.generate(count);
    // If the count has changed while this image was being drawn, the image is outdated and must not be shown.
    if (this.wanted === count) this.show(nativeImage.createFromDataURL(dataUrl));
  }
}

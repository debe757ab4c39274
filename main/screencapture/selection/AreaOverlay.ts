import { BrowserWindow, type Display, type Point, type Rectangle, type Size } from 'electron';
import { traceWindowRaise } from '../../diagnostics/windowRaiseTrace';
import { guarded } from '../../guarded';
import { resolveCaptureBridgePath } from '../resolveCaptureBridgePath';
import type { DisplayFrame } from '../stills/displayFrames';
import { canShowThrough } from '../windows/canShowThrough';
import { holdAboveAll } from '../windows/holdAboveAll';
import { drawPage, fixedSizePage } from './areaOverlayPages';

const PREVIEW_QUALITY = 90;

/** Our own shell on Linux writes PNG ten times as fast as JPEG. */
function previewOf({ image }: DisplayFrame): string {
  if (process.platform === 'linux') return image.toDataURL();
  return `data:image/jpeg;base64,${image.toJPEG(PREVIEW_QUALITY).toString('base64')}`;
}

function contains({ x, y, width, height }: Rectangle, point: Point): boolean {
  return point.x >= x && point.y >= y && point.x < x + width && point.y < y + height;
}

/** The window that covers one display while the person chooses an area. */
export class AreaOverlay {
  readonly window: BrowserWindow;
  private preview = '';

  constructor(
    readonly display: Display,
    private readonly still: DisplayFrame | undefined,
  ) {
    const isMac = process.platform === 'darwin';
    this.window = new BrowserWindow({
      ...display.bounds,
      frame: false,
      transparent: true,
      resizable: false,
      movable: false,
      fullscreenable: false,
      hasShadow: false,
      enableLargerThanScreen: true,
      // Where nothing shows through it, it appears together with the still of the screen.
      show: !isMac && canShowThrough(),
      ...(isMac ? { type: 'panel' } : { skipTaskbar: true }),
      webPreferences: {
        preload: resolveCaptureBridgePath('areaOverlay.js'),
        contextIsolation: true,
        nodeIntegration: false,
        backgroundThrottling: false,
      },
    });
    holdAboveAll(this.window);
    this.window.setBounds(display.bounds);
    if (!isMac) return;
    traceWindowRaise('capture:area-overlay:show', this.window);
    this.window.showInactive();
  }

  /** Where the page's corner lies; a system may keep the window from covering its bars. */
  get origin(): Point {
    const { x, y } = this.window.getContentBounds();
    return { x, y };
  }

  get hasStill(): boolean {
    return this.still !== undefined;
  }

  load(pointer: Point, fixedSize: Size | undefined): Promise<void> {
    // The still is made ready while the page is on its way.
    const prepare = guarded('[screencapture] frozen preview', () => {
      if (this.still) this.preview = previewOf(this.still);
    });
    this.window.webContents.once('did-start-loading', prepare);
    const { origin } = this;
    const { bounds } = this.display;
    const still = this.still ? { ...bounds, x: bounds.x - origin.x, y: bounds.y - origin.y } : undefined;
    if (fixedSize) {
      const size = {
        width: Math.min(fixedSize.width, bounds.width),
        height: Math.min(fixedSize.height, bounds.height),
      };
      return this.window.loadURL(fixedSizePage({ size, still }));
    }
    const isHere = contains(this.window.getContentBounds(), pointer);
    const place = isHere ? { x: pointer.x - origin.x, y: pointer.y - origin.y } : undefined;
    return this.window.loadURL(drawPage({ origin, pointer: place, still }));
  }

  async showStill(): Promise<void> {
    if (this.still) await this.call(`showFrozenFrame(${JSON.stringify(this.preview || previewOf(this.still))})`);
  }

  thaw = (): Promise<void> => this.call('thawFrozenFrame()');

  private async call(code: string): Promise<void> {
    if (!this.window.isDestroyed()) await this.window.webContents.executeJavaScript(code);
  }

  appear(): void {
    if (!this.window.isDestroyed() && !this.window.isVisible()) this.window.show();
  }

  close(): void {
    if (this.window.isDestroyed()) return;
    this.window.hide();
    this.window.close();
  }
}

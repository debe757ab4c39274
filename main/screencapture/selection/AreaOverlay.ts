import type { BrowserWindow, Display, Point, Rectangle, Size } from 'electron';
import { traceWindowRaise } from '../../diagnostics/windowRaiseTrace';
import { hostTranslator } from '../../hostTranslator';
import type { DisplayFrame } from '../stills/displayFrames';
import { canUseTransparency } from '../windows/canUseTransparency';
import { type DrawInput, fixedSizePage } from './areaOverlayPages';
import { createOverlayWindow, drawingWindows } from './drawingWindows';

const PREVIEW_QUALITY = 90;

/**
 * Returns the screenshot as a data URL. On Linux, it is a PNG, because the app encodes PNG ten times as fast as JPEG
 * there.
 */
function previewOf({ image }: DisplayFrame): string {
  if (process.platform === 'linux') return image.toDataURL();
  return `data:image/jpeg;base64,${image.toJPEG(PREVIEW_QUALITY).toString('base64')}`;
}

function contains({ x, y, width, height }: Rectangle, point: Point): boolean {
  return point.x >= x && point.y >= y && point.x < x + width && point.y < y + height;
}

/** The window that covers one display while the user selects an area. */
export class AreaOverlay {
  readonly window: BrowserWindow;
  /** Resolves when the overlay is ready for the user to select an area. */
  readonly loaded: Promise<void>;

  constructor(
    readonly display: Display,
    private readonly still: DisplayFrame | undefined,
    pointer: Point,
    fixedSize: Size | undefined,
  ) {
    const { window, loaded } = fixedSize ? { window: createOverlayWindow(), loaded: null } : drawingWindows.take();
    this.window = window;
    window.setBounds(display.bounds);
    // On systems without transparent windows, the overlay appears only when it has a screenshot as its background.
    if (canUseTransparency()) {
      if (process.platform === 'darwin') traceWindowRaise('capture:area-overlay:show', window);
      window.showInactive();
    }
    this.loaded = fixedSize
      ? window.loadURL(fixedSizePage({ size: this.fit(fixedSize), still: this.stillPlace() }))
      : Promise.resolve(loaded).then(() => this.call(`beginDrawing(${JSON.stringify(this.drawInput(pointer))})`));
  }

  /**
   * Position of the page on the screen. It can differ from the display's position, because some systems don't let
   * windows cover the taskbar.
   */
  get origin(): Point {
    const { x, y } = this.window.getContentBounds();
    return { x, y };
  }

  get hasStill(): boolean {
    return this.still !== undefined;
  }

  private stillPlace(): Rectangle | undefined {
    const { origin } = this;
    const { bounds } = this.display;
    return this.still && { ...bounds, x: bounds.x - origin.x, y: bounds.y - origin.y };
  }

  private fit({ width, height }: Size): Size {
    const { bounds } = this.display;
    return { width: Math.min(width, bounds.width), height: Math.min(height, bounds.height) };
  }

  private drawInput(pointer: Point): DrawInput {
    const { origin } = this;
    const isHere = contains(this.window.getContentBounds(), pointer);
    const place = isHere ? { x: pointer.x - origin.x, y: pointer.y - origin.y } : undefined;
    return { hint: hostTranslator.__('capture_draw_hint'), origin, pointer: place, still: this.stillPlace() };
  }

  async showStill(): Promise<void> {
    if (this.still) await this.call(`showFrozenFrame(${JSON.stringify(previewOf(this.still))})`);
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

import type { Rectangle } from 'electron';
import type { XConnection } from './XConnection';

export interface ShapeExtension {
  Op: { Set: number };
  Kind: { Bounding: number; Input: number };
  Rectangles(op: number, kind: number, window: number, x: number, y: number, areas: number[][]): void;
  Mask(op: number, kind: number, window: number, x: number, y: number, bitmap: number): void;
  SelectInput(window: number, enable: number): void;
}

/** Returns the size of the smallest rectangle that contains all areas. Ignores empty areas, as the X server does. */
function extentOf(all: readonly number[][]): { width: number; height: number } {
  const areas = all.filter(([, , width = 0, height = 0]) => width > 0 && height > 0);
  const span = (start: number, length: number) => {
    const starts = areas.map((area) => area[start] ?? 0);
    const ends = areas.map((area) => (area[start] ?? 0) + (area[length] ?? 0));
    return areas.length > 0 ? Math.max(...ends) - Math.min(...starts) : 0;
  };
  return { width: span(0, 2), height: span(1, 3) };
}

/** Gives a window a shape that is not a full rectangle. */
export class WindowShape {
  /** The visible areas of the window, in pixels. Null when the whole window is visible. */
  private areas: number[][] | null = null;
  private stopListening: (() => void) | null = null;

  constructor(
    private readonly connection: XConnection,
    private readonly window: number,
  ) {}

  /** Sets the shape. `areas` are in points. An empty list restores the full rectangle. */
  set(areas: readonly Rectangle[]): void {
    const inPixels = areas.map((area) => this.connection.toPixels(area));
    this.change(areas.length > 0 ? inPixels.map(({ x, y, width, height }) => [x, y, width, height]) : null);
  }

  /** Makes the window invisible without hiding it, so that Chromium doesn't notice. */
  vanish = (): void => this.change([]);

  private change(areas: number[][] | null): void {
    this.areas = areas;
    // Starts to listen for changes before the shape is written. Otherwise, the shape would not be restored if Chromium
    // replaced it in between.
    if (areas) this.keep();
    this.write();
  }

  private write(): void {
    const shape = this.connection.extension<ShapeExtension>('shape');
    this.connection.tell(() => {
      if (this.areas) shape?.Rectangles(shape.Op.Set, shape.Kind.Bounding, this.window, 0, 0, this.areas);
      else shape?.Mask(shape.Op.Set, shape.Kind.Bounding, this.window, 0, 0, 0);
    });
  }

  /**
   * Restores the window's shape whenever Chromium replaces it. This happens each time the window appears or is resized.
   */
  private keep(): void {
    const shape = this.connection.extension<ShapeExtension>('shape');
    if (this.stopListening || !shape) return;
    this.connection.tell(() => shape.SelectInput(this.window, 1));
    this.stopListening = this.connection.onEvent(({ name, window, kind, shaped, width, height }) => {
      if (name !== 'ShapeNotify' || window !== this.window || kind !== shape.Kind.Bounding || !this.areas) return;
      const ours = extentOf(this.areas);
      if (!shaped || width !== ours.width || height !== ours.height) this.write();
    });
  }

  stop(): void {
    this.stopListening?.();
  }
}

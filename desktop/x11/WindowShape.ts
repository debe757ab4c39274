import type { Rectangle } from 'electron';
import type { XConnection } from './XConnection';

export interface ShapeExtension {
  Op: { Set: number };
  Kind: { Bounding: number; Input: number };
  Rectangles(op: number, kind: number, window: number, x: number, y: number, areas: number[][]): void;
  Mask(op: number, kind: number, window: number, x: number, y: number, bitmap: number): void;
  SelectInput(window: number, enable: number): void;
}

/** As the server reckons it: empty areas don't count. */
function extentOf(all: readonly number[][]): { width: number; height: number } {
  const areas = all.filter(([, , width = 0, height = 0]) => width > 0 && height > 0);
  const span = (start: number, length: number) => {
    const starts = areas.map((area) => area[start] ?? 0);
    const ends = areas.map((area) => (area[start] ?? 0) + (area[length] ?? 0));
    return areas.length > 0 ? Math.max(...ends) - Math.min(...starts) : 0;
  };
  return { width: span(0, 2), height: span(1, 3) };
}

/** The form of a window that is no whole rectangle. */
export class WindowShape {
  /** In pixels; null for the whole rectangle. */
  private areas: number[][] | null = null;
  private stopListening: (() => void) | null = null;

  constructor(
    private readonly connection: XConnection,
    private readonly window: number,
  ) {}

  /** In points; no areas for the whole rectangle. */
  set(areas: readonly Rectangle[]): void {
    const inPixels = areas.map((area) => this.connection.toPixels(area));
    this.change(areas.length > 0 ? inPixels.map(({ x, y, width, height }) => [x, y, width, height]) : null);
  }

  /** Hides the window while its program goes on taking it for shown. */
  vanish = (): void => this.change([]);

  private change(areas: number[][] | null): void {
    this.areas = areas;
    // Kept before it is written: Chromium may be about to change the shape.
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

  /** Chromium gives its windows a form of its own whenever they appear or change their size. */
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

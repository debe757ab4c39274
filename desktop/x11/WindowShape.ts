import type { Rectangle } from 'electron';
import type { XConnection } from './XConnection';

export interface ShapeExtension {
  Op: { Set: number };
  Kind: { Bounding: number; Input: number };
  Rectangles(op: number, kind: number, window: number, x: number, y: number, areas: number[][]): void;
  Mask(op: number, kind: number, window: number, x: number, y: number, bitmap: number): void;
  SelectInput(window: number, enable: number): void;
}

/** The form of a window that is no whole rectangle. */
export class WindowShape {
  private areas: number[][] = [];
  private stopListening: (() => void) | null = null;

  constructor(
    private readonly connection: XConnection,
    private readonly window: number,
  ) {}

  /** In points; no areas for the whole rectangle. */
  set(areas: readonly Rectangle[]): void {
    this.areas = areas
      .map((area) => this.connection.toPixels(area))
      .map(({ x, y, width, height }) => [x, y, width, height]);
    this.write();
    if (this.areas.length > 0) this.keep();
  }

  private write(): void {
    const shape = this.connection.extension<ShapeExtension>('shape');
    this.connection.tell(() => {
      if (this.areas.length > 0) shape?.Rectangles(shape.Op.Set, shape.Kind.Bounding, this.window, 0, 0, this.areas);
      else shape?.Mask(shape.Op.Set, shape.Kind.Bounding, this.window, 0, 0, 0);
    });
  }

  /** Chromium makes its windows whole again whenever they appear or change their size. */
  private keep(): void {
    const shape = this.connection.extension<ShapeExtension>('shape');
    if (this.stopListening || !shape) return;
    this.connection.tell(() => shape.SelectInput(this.window, 1));
    this.stopListening = this.connection.onEvent(({ name, window, kind, shaped }) => {
      const isWhole = name === 'ShapeNotify' && window === this.window && kind === shape.Kind.Bounding && !shaped;
      if (isWhole && this.areas.length > 0) this.write();
    });
  }

  stop(): void {
    this.stopListening?.();
  }
}

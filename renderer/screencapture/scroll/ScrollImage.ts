import type { Area } from '../../../common/captureRecords';
import type { PaintStrip } from './ScrollStitcher';

function newCanvas(width: number, height: number, options?: CanvasRenderingContext2DSettings) {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d', options);
  if (!context) throw new Error('Could not allocate a canvas for the scrolling capture');
  return { canvas, context };
}

/** Reads the frames of a scrolling area, and builds the tall image from them. */
export class ScrollImage {
  readonly #view: Area;
  readonly #maxHeight: number;
  readonly #frame: ReturnType<typeof newCanvas>;
  #image: ReturnType<typeof newCanvas>;

  constructor(view: Area, maxHeight: number) {
    this.#view = view;
    this.#maxHeight = maxHeight;
    this.#frame = newCanvas(view.width, view.height, { willReadFrequently: true });
    this.#image = newCanvas(view.width, 1);
  }

  readFrame(video: HTMLVideoElement): ImageData {
    const { x, y, width, height } = this.#view;
    this.#frame.context.drawImage(video, x, y, width, height, 0, 0, width, height);
    return this.#frame.context.getImageData(0, 0, width, height);
  }

  /** Returns a new canvas of the given height with the existing image at its top. */
  #copy(height: number) {
    const copy = newCanvas(this.#view.width, height);
    copy.context.drawImage(this.#image.canvas, 0, 0);
    return copy;
  }

  /** Copies a strip of the last frame into the tall image. */
  paint({ x, width, fromRow, toRow, at }: PaintStrip): void {
    const rows = toRow - fromRow;
    const { height } = this.#image.canvas;
    if (at + rows > height) this.#image = this.#copy(Math.min(this.#maxHeight, Math.max(at + rows, 2 * height)));
    this.#image.context.drawImage(this.#frame.canvas, x, fromRow, width, rows, x, at, width, rows);
  }

  /** Returns the first `height` rows of the image as a PNG data URL. */
  async toDataUrl(height: number): Promise<string> {
    const { canvas } = this.#copy(height);
    const file = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
    if (!file) throw new Error('The scrolling capture could not be turned into a picture');
    return new Promise((resolve, reject) => {
      const reader = new FileReader();
      reader.addEventListener('load', () => resolve(String(reader.result)));
      reader.addEventListener('error', () => reject(reader.error ?? new Error('Could not read the picture')));
      reader.readAsDataURL(file);
    });
  }
}

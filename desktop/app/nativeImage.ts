import { readFileSync } from 'node:fs';
import { pictureFacts } from '../../common/pictureFacts';
import { decodePicture, encodeJpg, encodePng, isPng, noPixels, type Pixels, type Size, swapRedAndBlue } from './pixels';
import { scalePixels } from './scalePixels';

interface Scaled {
  scaleFactor?: number;
}

interface Representation extends Scaled, Partial<Size> {
  buffer?: Buffer;
  dataURL?: string;
}

const JPEG_QUALITY = 90;

/** A picture in memory, decoded when it is first looked at. */
export class NativeImage {
  private decoded: Pixels | null = null;
  private isTemplate = false;
  /** The same picture drawn for finer screens, by their scale. */
  private readonly finer = new Map<number, NativeImage>();

  constructor(private readonly source: Buffer | Pixels) {}

  private get pixels(): Pixels {
    this.decoded ??= Buffer.isBuffer(this.source) ? decodePicture(this.source) : this.source;
    return this.decoded;
  }

  /** The picture that was drawn for a scale, or for the next finer one. */
  private at({ scaleFactor = 1 }: Scaled = {}): NativeImage {
    if (scaleFactor <= 1 && !this.isBlank) return this;
    const scales = [...this.finer.keys()].sort((a, b) => a - b);
    const nearest = scales.find((scale) => scale >= scaleFactor) ?? scales.at(-1);
    return (nearest && this.finer.get(nearest)) || this;
  }

  /** How much there is to open, told without doing so; endless for a file that doesn't say. */
  get pixelCount(): number {
    const { decoded, source } = this;
    const size = decoded ?? (Buffer.isBuffer(source) ? pictureFacts(source) : source);
    return size ? size.width * size.height : Number.POSITIVE_INFINITY;
  }

  private get isBlank(): boolean {
    return this.pixels.width === 0;
  }

  isEmpty = (): boolean => this.isBlank && this.finer.size === 0;
  getSize = (scaleFactor = 1): Size => {
    const { width, height } = this.at({ scaleFactor }).pixels;
    return { width, height };
  };
  getAspectRatio = (): number => (this.isBlank ? 1 : this.pixels.width / this.pixels.height);
  getScaleFactors = (): number[] => [...(this.isBlank ? [] : [1]), ...this.finer.keys()];

  addRepresentation({ scaleFactor = 1, buffer, dataURL, width, height }: Representation): void {
    const image = dataURL
      ? nativeImage.createFromDataURL(dataURL)
      : nativeImage.createFromBuffer(buffer ?? Buffer.alloc(0), { width, height });
    if (!image.isEmpty()) this.finer.set(scaleFactor, image);
  }

  /** With one side given, the other follows. */
  resize({ width, height }: Partial<Size> & { quality?: string }): NativeImage {
    if (this.isBlank) return new NativeImage(noPixels);
    const ratio = this.getAspectRatio();
    const size = {
      width: Math.max(Math.round(width ?? (height ?? this.pixels.height) * ratio), 1),
      height: Math.max(Math.round(height ?? (width ?? this.pixels.width) / ratio), 1),
    };
    return new NativeImage(scalePixels(this.pixels, size));
  }

  crop({ x, y, width, height }: Size & { x: number; y: number }): NativeImage {
    const [left, top] = [Math.max(x, 0), Math.max(y, 0)];
    const right = Math.min(x + width, this.pixels.width);
    const bottom = Math.min(y + height, this.pixels.height);
    if (right <= left || bottom <= top) return new NativeImage(noPixels);
    const rgba = Buffer.alloc((right - left) * (bottom - top) * 4);
    for (let row = top; row < bottom; row++) {
      const start = (row * this.pixels.width + left) * 4;
      this.pixels.rgba.copy(rgba, (row - top) * (right - left) * 4, start, start + (right - left) * 4);
    }
    return new NativeImage({ width: right - left, height: bottom - top, rgba });
  }

  toPNG(options?: Scaled): Buffer {
    const { source, pixels } = this.at(options);
    if (pixels.width === 0) return Buffer.alloc(0);
    return Buffer.isBuffer(source) && isPng(source) ? source : encodePng(pixels);
  }

  toJPEG(quality = JPEG_QUALITY): Buffer {
    return this.isBlank ? Buffer.alloc(0) : encodeJpg(this.pixels, quality);
  }

  toDataURL(options?: Scaled): string {
    return `data:image/png;base64,${this.toPNG(options).toString('base64')}`;
  }

  toBitmap(options?: Scaled): Buffer {
    return swapRedAndBlue(this.at(options).pixels.rgba);
  }
  getBitmap = (options?: Scaled): Buffer => this.toBitmap(options);

  /** For the parts of this layer that hand pictures to the system. */
  toPixels = (): Pixels => this.pixels;

  setTemplateImage(on: boolean): void {
    this.isTemplate = on;
  }
  isTemplateImage = (): boolean => this.isTemplate;
}

export const nativeImage = {
  createEmpty: (): NativeImage => new NativeImage(noPixels),

  createFromPath(path: string): NativeImage {
    try {
      return new NativeImage(readFileSync(path));
    } catch {
      return new NativeImage(noPixels);
    }
  },

  /** A picture file's content; or plain pixels, when their size is given. */
  createFromBuffer(buffer: Buffer, { width = 0, height = 0 }: Partial<Size> = {}): NativeImage {
    const picture = new NativeImage(buffer);
    return width * height === 0 || !picture.isEmpty()
      ? picture
      : nativeImage.createFromBitmap(buffer, { width, height });
  },

  createFromBitmap(buffer: Buffer, { width, height }: Size): NativeImage {
    if (buffer.length < width * height * 4) throw new Error('The buffer is smaller than the picture.');
    return new NativeImage({ width, height, rgba: swapRedAndBlue(buffer) });
  },

  createFromDataURL(address: string): NativeImage {
    const [, data = ''] = /^data:[^,]*;base64,(.*)$/s.exec(address) ?? [];
    return new NativeImage(Buffer.from(data, 'base64'));
  },
};

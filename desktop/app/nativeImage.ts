import { readFileSync } from 'node:fs';
import { imageFacts } from '../../common/imageFacts';
import { decodeImage, encodeJpg, encodePng, isPng, noPixels, type Pixels, type Size, swapRedAndBlue } from './pixels';
import { scalePixels } from './scalePixels';

const JPEG_QUALITY = 90;

/** An image in memory. It is decoded on first use. */
export class NativeImage {
  private decoded: Pixels | null = null;

  constructor(private readonly source: Buffer | Pixels) {}

  private get pixels(): Pixels {
    this.decoded ??= Buffer.isBuffer(this.source) ? decodeImage(this.source) : this.source;
    return this.decoded;
  }

  /** Number of pixels, read from the file's header without decoding the image. Infinity when the header has no size. */
  get pixelCount(): number {
    const { decoded, source } = this;
    const size = decoded ?? (Buffer.isBuffer(source) ? imageFacts(source) : source);
    return size ? size.width * size.height : Number.POSITIVE_INFINITY;
  }

  isEmpty = (): boolean => this.pixels.width === 0;
  getSize = (): Size => ({ width: this.pixels.width, height: this.pixels.height });

  /** Returns a scaled copy. If only the width or the height is given, the aspect ratio is kept. */
  resize({ width, height }: Partial<Size> & { quality?: string }): NativeImage {
    if (this.isEmpty()) return new NativeImage(noPixels);
    const ratio = this.pixels.width / this.pixels.height;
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

  toPNG(): Buffer {
    const { source, pixels } = this;
    if (pixels.width === 0) return Buffer.alloc(0);
    return Buffer.isBuffer(source) && isPng(source) ? source : encodePng(pixels);
  }

  toJPEG(quality = JPEG_QUALITY): Buffer {
    return this.isEmpty() ? Buffer.alloc(0) : encodeJpg(this.pixels, quality);
  }

  toDataURL(): string {
    return `data:image/png;base64,${this.toPNG().toString('base64')}`;
  }

  toBitmap(): Buffer {
    return swapRedAndBlue(this.pixels.rgba);
  }

  /** For code in `desktop/` that passes images to the system. Electron has no such method. */
  toPixels = (): Pixels => this.pixels;

  /** Only macOS has template images, so this does nothing. */
  setTemplateImage(_on: boolean): void {}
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

  /** Takes the content of an image file, or plain pixels with their size. */
  createFromBuffer(buffer: Buffer, { width = 0, height = 0 }: Partial<Size> = {}): NativeImage {
    const image = new NativeImage(buffer);
    return width * height === 0 || !image.isEmpty() ? image : nativeImage.createFromBitmap(buffer, { width, height });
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

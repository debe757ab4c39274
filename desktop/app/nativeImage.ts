import { readFileSync } from 'node:fs';
import { decode as decodeJpeg, encode as encodeJpeg } from 'jpeg-js';
import { PNG } from 'pngjs';

interface Size {
  width: number;
  height: number;
}

interface Pixels extends Size {
  /** Straight RGBA, row by row. */
  rgba: Buffer;
}

const none: Pixels = { width: 0, height: 0, rgba: Buffer.alloc(0) };
const PNG_MARK = 0x89504e47;

function decode(bytes: Buffer): Pixels {
  try {
    if (bytes.length > 8 && bytes.readUInt32BE(0) === PNG_MARK) {
      const { width, height, data } = PNG.sync.read(bytes);
      return { width, height, rgba: data };
    }
    if (bytes[0] === 0xff && bytes[1] === 0xd8) {
      const { width, height, data } = decodeJpeg(bytes, { useTArray: true, maxMemoryUsageInMB: 1024 });
      return { width, height, rgba: Buffer.from(data.buffer, data.byteOffset, data.byteLength) };
    }
  } catch {
    // A damaged picture is an empty one.
  }
  return none;
}

/** For one side: which source pixels, and how much of each, make up every new pixel. */
function shares(from: number, to: number): Array<Array<[index: number, weight: number]>> {
  const step = from / to;
  return Array.from({ length: to }, (_, at) => {
    if (step <= 1) {
      const centre = Math.min(Math.max((at + 0.5) * step - 0.5, 0), from - 1);
      const first = Math.floor(centre);
      return [
        [first, 1 - (centre - first)],
        [Math.min(first + 1, from - 1), centre - first],
      ];
    }
    const [start, end] = [at * step, (at + 1) * step];
    const parts: Array<[number, number]> = [];
    for (let index = Math.floor(start); index < end && index < from; index++) {
      parts.push([index, (Math.min(index + 1, end) - Math.max(index, start)) / step]);
    }
    return parts;
  });
}

/** Averages what it makes smaller; colours count by their opacity, so that edges get no dark seam. */
function scale({ width, height, rgba }: Pixels, size: Size): Pixels {
  const columns = shares(width, size.width);
  const rows = shares(height, size.height);
  const wide = new Float32Array(size.width * height * 4);
  for (let y = 0; y < height; y++) {
    columns.forEach((parts, x) => {
      const target = (y * size.width + x) * 4;
      for (const [index, weight] of parts) {
        const source = (y * width + index) * 4;
        const alpha = (rgba[source + 3] as number) * weight;
        for (let channel = 0; channel < 3; channel++) {
          (wide[target + channel] as number) += (rgba[source + channel] as number) * alpha;
        }
        (wide[target + 3] as number) += alpha;
      }
    });
  }
  const result = Buffer.alloc(size.width * size.height * 4);
  rows.forEach((parts, y) => {
    for (let x = 0; x < size.width; x++) {
      const sum = [0, 0, 0, 0] as [number, number, number, number];
      for (const [index, weight] of parts) {
        const source = (index * size.width + x) * 4;
        for (let channel = 0; channel < 4; channel++) {
          (sum[channel] as number) += (wide[source + channel] as number) * weight;
        }
      }
      const target = (y * size.width + x) * 4;
      const alpha = sum[3];
      for (let channel = 0; channel < 3; channel++) {
        result[target + channel] = alpha > 0 ? Math.round((sum[channel] as number) / alpha) : 0;
      }
      result[target + 3] = Math.round(alpha);
    }
  });
  return { ...size, rgba: result };
}

const JPEG_QUALITY = 90;

/** A picture in memory, decoded when it is first looked at. */
export class NativeImage {
  private decoded: Pixels | null = null;
  private template = false;

  constructor(private readonly source: Buffer | Pixels) {}

  private get pixels(): Pixels {
    this.decoded ??= Buffer.isBuffer(this.source) ? decode(this.source) : this.source;
    return this.decoded;
  }

  isEmpty = (): boolean => this.pixels.width === 0;
  getSize = (): Size => ({ width: this.pixels.width, height: this.pixels.height });
  getAspectRatio = (): number => (this.isEmpty() ? 1 : this.pixels.width / this.pixels.height);
  getScaleFactors = (): number[] => [1];

  resize({ width, height }: Partial<Size> & { quality?: string }): NativeImage {
    if (this.isEmpty()) return new NativeImage(none);
    const ratio = this.getAspectRatio();
    const size = {
      width: Math.max(Math.round(width ?? (height ?? this.pixels.height) * ratio), 1),
      height: Math.max(Math.round(height ?? (width ?? this.pixels.width) / ratio), 1),
    };
    return new NativeImage(scale(this.pixels, size));
  }

  crop({ x, y, width, height }: Size & { x: number; y: number }): NativeImage {
    const [left, top] = [Math.max(x, 0), Math.max(y, 0)];
    const right = Math.min(x + width, this.pixels.width);
    const bottom = Math.min(y + height, this.pixels.height);
    if (right <= left || bottom <= top) return new NativeImage(none);
    const rgba = Buffer.alloc((right - left) * (bottom - top) * 4);
    for (let row = top; row < bottom; row++) {
      const start = (row * this.pixels.width + left) * 4;
      this.pixels.rgba.copy(rgba, (row - top) * (right - left) * 4, start, start + (right - left) * 4);
    }
    return new NativeImage({ width: right - left, height: bottom - top, rgba });
  }

  toPNG(): Buffer {
    if (this.isEmpty()) return Buffer.alloc(0);
    if (Buffer.isBuffer(this.source) && this.source.readUInt32BE(0) === PNG_MARK) return this.source;
    const { width, height, rgba } = this.pixels;
    const png = new PNG({ width, height });
    png.data = rgba;
    return PNG.sync.write(png);
  }

  toJPEG(quality = JPEG_QUALITY): Buffer {
    const { width, height, rgba } = this.pixels;
    return this.isEmpty() ? Buffer.alloc(0) : Buffer.from(encodeJpeg({ width, height, data: rgba }, quality).data);
  }

  toDataURL(): string {
    return `data:image/png;base64,${this.toPNG().toString('base64')}`;
  }

  /** Blue first, as the screen has it. */
  toBitmap(): Buffer {
    return swapRedAndBlue(this.pixels.rgba);
  }
  getBitmap = (): Buffer => this.toBitmap();

  /** Straight RGBA, for the parts of this layer that hand pictures to the system. */
  toPixels = (): Pixels => this.pixels;

  setTemplateImage(on: boolean): void {
    this.template = on;
  }
  isTemplateImage = (): boolean => this.template;
  isMacTemplateImage = false;
  addRepresentation(): void {}
}

function swapRedAndBlue(pixels: Buffer): Buffer {
  const swapped = Buffer.from(pixels);
  for (let at = 0; at < swapped.length; at += 4) {
    [swapped[at], swapped[at + 2]] = [swapped[at + 2] as number, swapped[at] as number];
  }
  return swapped;
}

export const nativeImage = {
  createEmpty: (): NativeImage => new NativeImage(none),
  createFromPath(path: string): NativeImage {
    try {
      return new NativeImage(readFileSync(path));
    } catch {
      return new NativeImage(none);
    }
  },
  createFromBuffer: (buffer: Buffer, size?: Size): NativeImage =>
    new NativeImage(size?.width && size.height ? { ...size, rgba: buffer } : buffer),
  createFromBitmap: (buffer: Buffer, size: Size): NativeImage =>
    new NativeImage({ width: size.width, height: size.height, rgba: swapRedAndBlue(buffer) }),
  createFromDataURL(address: string): NativeImage {
    const [, data = ''] = /^data:[^,]*;base64,(.*)$/s.exec(address) ?? [];
    return new NativeImage(Buffer.from(data, 'base64'));
  },
};

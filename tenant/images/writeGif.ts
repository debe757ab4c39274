import type { Color } from './paint';

const HEADER = 'GIF89a';
const MOST_CODES = 4096;

/** Packs the LZW codes of a GIF, which have different widths, into blocks of at most 255 bytes. */
class CodeWriter {
  private readonly bytes: number[] = [];
  private held = 0;
  private heldBits = 0;

  write(code: number, width: number): void {
    this.held |= code << this.heldBits;
    this.heldBits += width;
    while (this.heldBits >= 8) {
      this.bytes.push(this.held & 0xff);
      this.held >>>= 8;
      this.heldBits -= 8;
    }
  }

  blocks(): Buffer {
    if (this.heldBits > 0) this.bytes.push(this.held & 0xff);
    const blocks: Buffer[] = [];
    for (let at = 0; at < this.bytes.length; at += 255) {
      const block = Buffer.from(this.bytes.slice(at, at + 255));
      blocks.push(Buffer.from([block.length]), block);
    }
    return Buffer.concat([...blocks, Buffer.from([0])]);
  }
}

/** LZW compression: repeated runs of pixels get their own code. The code table is cleared when it is full. */
function compress(pixels: Uint8Array, colorBits: number): Buffer {
  const clear = 1 << colorBits;
  const codes = new Map<number, number>();
  const output = new CodeWriter();
  let width = colorBits + 1;
  let next = clear + 2;
  output.write(clear, width);
  let run = pixels[0] ?? 0;
  for (const pixel of pixels.subarray(1)) {
    const longer = (run << 8) | pixel;
    const known = codes.get(longer);
    if (known !== undefined) {
      run = known;
      continue;
    }
    output.write(run, width);
    if (next < MOST_CODES) {
      codes.set(longer, next);
      if (next === 1 << width) width += 1;
      next += 1;
    } else {
      output.write(clear, width);
      codes.clear();
      width = colorBits + 1;
      next = clear + 2;
    }
    run = pixel;
  }
  output.write(run, width);
  output.write(clear + 1, width);
  return output.blocks();
}

interface GifAnimation {
  width: number;
  height: number;
  /** The number of colours must be a power of two. */
  colors: Color[];
  /** One array for each frame. Each pixel is an index in `colors`. */
  frames: Uint8Array[];
  /** Hundredths of a second between two frames. */
  delay: number;
}

/** Creates a GIF that repeats forever. */
export function writeGif({ width, height, colors, frames, delay }: GifAnimation): Buffer {
  const colorBits = Math.log2(colors.length);
  const size = Buffer.alloc(4);
  size.writeUInt16LE(width, 0);
  size.writeUInt16LE(height, 2);
  const table = Buffer.from(colors.flat());
  const endless = Buffer.from('\x21\xff\x0bNETSCAPE2.0\x03\x01\x00\x00\x00', 'latin1');
  const images = frames.flatMap((pixels) => [
    Buffer.from([0x21, 0xf9, 4, 0, delay, 0, 0, 0, 0x2c, 0, 0, 0, 0]),
    size,
    Buffer.from([0, colorBits]),
    compress(pixels, colorBits),
  ]);
  const screen = Buffer.from([0x80 | (colorBits - 1), 0, 0]);
  return Buffer.concat([Buffer.from(HEADER), size, screen, table, endless, ...images, Buffer.from([0x3b])]);
}

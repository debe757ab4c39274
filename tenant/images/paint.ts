/*
 * Turns a function from coordinates to colours into the bytes of a PNG. `paint` fills rows of red,
 * green and blue bytes, compresses them and has `chunk` frame each part of the file.
 */
import { crc32, deflateSync } from 'node:zlib';

export type Color = [red: number, green: number, blue: number];

/** Converts a colour such as "#2d6cdf" to its red, green and blue values. */
export function color(hex: string): Color {
  // "#2d6cdf" gives 0x2d = 45, 0x6c = 108 and 0xdf = 223.
  const value = Number.parseInt(hex.slice(1), 16);
  return [value >> 16, (value >> 8) & 0xff, value & 0xff];
}

export const mix = (from: Color, to: Color, share: number): Color => [
  from[0] + (to[0] - from[0]) * share,
  from[1] + (to[1] - from[1]) * share,
  from[2] + (to[2] - from[2]) * share,
];

function chunk(type: string, content: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), content]);
  // The length counts only the content, but the checksum covers the type as well.
  const frame = Buffer.alloc(8);
  frame.writeUInt32BE(content.length, 0);
  frame.writeUInt32BE(crc32(body), 4);
  return Buffer.concat([frame.subarray(0, 4), body, frame.subarray(4)]);
}

/** Creates a PNG. Each pixel is the average of four samples of `colorAt`, so that edges look smooth. */
export function paint(width: number, height: number, colorAt: (x: number, y: number) => Color): Buffer {
  const rows = Buffer.alloc(height * (1 + width * 3));
  let at = 0;
  for (let y = 0; y < height; y += 1) {
    // Skips the filter byte that starts each PNG row. It stays 0, which means that the row is
    // unfiltered.
    at += 1;
    for (let x = 0; x < width; x += 1) {
      const samples = [colorAt(x, y), colorAt(x + 0.5, y), colorAt(x, y + 0.5), colorAt(x + 0.5, y + 0.5)] as const;
      const [one, two, three, four] = samples;
      rows[at] = (one[0] + two[0] + three[0] + four[0]) / 4;
      rows[at + 1] = (one[1] + two[1] + three[1] + four[1]) / 4;
      rows[at + 2] = (one[2] + two[2] + three[2] + four[2]) / 4;
      at += 3;
    }
  }
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  // Eight bits for each channel and colour type 2, plain RGB, must match the three bytes written
  // for each pixel.
  header.set([8, 2, 0, 0, 0], 8);
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

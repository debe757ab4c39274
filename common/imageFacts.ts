export interface ImageFacts {
  /** Detected from the content, because the file name may be wrong. */
  contentType: 'image/png' | 'image/jpeg';
  /** Size after the rotation. Cameras store an upright photo sideways and note how to rotate it. */
  width: number;
  height: number;
  /** The EXIF orientation, from 1 to 8. 1 means not rotated. */
  orientation: number;
}

/** True for a JPEG marker that is followed by the image size: 0xC0 to 0xCF, except for three with other meanings. */
const isSizeMark = (mark: number) => mark >= 0xc0 && mark <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(mark);

const ORIENTATION = 0x0112;

/** Returns the orientation from a photo's EXIF data, or 1 when the orientation is missing. */
function orientationOf(bytes: DataView, start: number, end: number): number {
  if (end - start < 20 || bytes.getUint32(start) !== 0x45786966) return 1;
  const head = start + 6;
  const isLittle = bytes.getUint16(head) === 0x4949;
  const list = head + bytes.getUint32(head + 4, isLittle);
  if (list + 2 > end) return 1;
  const count = bytes.getUint16(list, isLittle);
  for (let entry = list + 2; entry < list + 2 + count * 12 && entry + 12 <= end; entry += 12) {
    if (bytes.getUint16(entry, isLittle) !== ORIENTATION) continue;
    const value = bytes.getUint16(entry + 8, isLittle);
    return value >= 1 && value <= 8 ? value : 1;
  }
  return 1;
}

function jpegFacts(bytes: DataView): ImageFacts | null {
  let orientation = 1;
  for (let at = 2; at + 9 < bytes.byteLength; ) {
    if (bytes.getUint8(at) !== 0xff) return null;
    const mark = bytes.getUint8(at + 1);
    const length = mark === 0xff ? -1 : bytes.getUint16(at + 2);
    if (isSizeMark(mark)) {
      const [height, width] = [bytes.getUint16(at + 5), bytes.getUint16(at + 7)];
      if (width === 0 || height === 0) return null;
      const [across, down] = orientation >= 5 ? [height, width] : [width, height];
      return { contentType: 'image/jpeg', width: across, height: down, orientation };
    }
    if (length === 0 || length === 1) return null;
    if (mark === 0xe1) orientation = orientationOf(bytes, at + 4, Math.min(at + 2 + length, bytes.byteLength));
    at += length < 0 ? 1 : 2 + length;
  }
  return null;
}

/**
 * Reads type, size and orientation from the first bytes of a PNG or JPEG, which is much faster than decoding the image.
 * Null for any other file.
 */
export function imageFacts(file: Uint8Array): ImageFacts | null {
  const bytes = new DataView(file.buffer, file.byteOffset, file.byteLength);
  if (bytes.byteLength < 24) return null;
  if (bytes.getUint32(0) === 0x89504e47) {
    const [width, height] = [bytes.getUint32(16), bytes.getUint32(20)];
    return width > 0 && height > 0 ? { contentType: 'image/png', width, height, orientation: 1 } : null;
  }
  return bytes.getUint16(0) === 0xffd8 ? jpegFacts(bytes) : null;
}

import { nativeImage } from 'electron';
import type { ImageFormat } from '../../../common/captureRecords';

const JPEG_QUALITY = 90;
const PNG_START = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
/** Byte offset of the width in a PNG file. The height follows it. */
const WIDTH_AT = 16;

const isWholePng = (bytes: Buffer): boolean =>
  bytes.subarray(0, PNG_START.length).equals(PNG_START) &&
  bytes.length > WIDTH_AT + 8 &&
  bytes.readUInt32BE(WIDTH_AT) > 0 &&
  bytes.readUInt32BE(WIDTH_AT + 4) > 0 &&
  bytes.subarray(-8, -4).toString('latin1') === 'IEND';

/** Returns the image as the content of a file in this format. Null for an empty image. */
export function encodeImage(dataUrl: string, format: ImageFormat): Buffer | null {
  // A PNG is saved unchanged, because decoding a long scrolling capture would block the host for seconds.
  const bytes = Buffer.from(dataUrl.slice(dataUrl.indexOf(',') + 1), 'base64');
  if (format === 'png' && isWholePng(bytes)) return bytes;
  const image = nativeImage.createFromDataURL(dataUrl);
  if (image.isEmpty()) return null;
  return format === 'jpeg' ? image.toJPEG(JPEG_QUALITY) : image.toPNG();
}

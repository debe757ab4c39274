import { readFile } from 'node:fs/promises';
import type { CapturedImage } from '../../common/captureRecords';
import { imageFacts } from '../../common/imageFacts';

/**
 * Reads an image file without decoding it, because decoding a large photo would block the host for seconds. Null when
 * the file is no image.
 */
export async function readImage(path: string): Promise<CapturedImage | null> {
  const bytes = await readFile(path).catch(() => null);
  const facts = bytes && imageFacts(bytes);
  if (!facts) return null;
  const { contentType, width, height } = facts;
  const dataUrl = `data:${contentType};base64,${bytes.toString('base64')}`;
  return { dataUrl, width, height, capturedAt: new Date().toISOString() };
}

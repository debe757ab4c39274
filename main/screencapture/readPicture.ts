import { readFile } from 'node:fs/promises';
import type { CapturedImage } from '../../common/captureRecords';
import { pictureFacts } from '../../common/pictureFacts';

/**
 * A picture file for a page, as it is. The page opens it in a moment, and turned as the camera was held; here a photo would
 * hold up everybody for seconds. Null for a file that is no picture.
 */
export async function readPicture(path: string): Promise<CapturedImage | null> {
  const bytes = await readFile(path).catch(() => null);
  const facts = bytes && pictureFacts(bytes);
  if (!facts) return null;
  const { contentType, width, height } = facts;
  const dataUrl = `data:${contentType};base64,${bytes.toString('base64')}`;
  return { dataUrl, width, height, capturedAt: new Date().toISOString() };
}

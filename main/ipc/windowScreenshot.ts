import type { WebContents } from 'electron';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';

const DEFAULT_CAP = 10_485_760;
const JPEG_QUALITY = 80;

interface Screenshot {
  data?: Uint8Array;
  type?: string;
}

/**
 * Returns a screenshot of the page as PNG, or as JPEG if the PNG is larger than `cap` bytes (10 MB by default). Empty
 * when neither fits.
 */
export async function windowScreenshot(page: WebContents, cap: unknown): Promise<Screenshot> {
  try {
    const image = await page.capturePage();
    if (image.isEmpty()) return {};
    const limit = typeof cap === 'number' && cap > 0 ? cap : DEFAULT_CAP;
    const png = image.toPNG();
    if (png.length <= limit) return { data: png, type: 'image/png' };
    const jpeg = image.toJPEG(JPEG_QUALITY);
    return jpeg.length <= limit ? { data: jpeg, type: 'image/jpeg' } : {};
  } catch (error) {
    hostLog.error(`[ipc] capture-window-screenshot ${stackOf(error)}`);
    return {};
  }
}

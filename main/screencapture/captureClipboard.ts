import { type NativeImage, nativeImage } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../common/captureChannels';
import type { CapturedImage, CopyImageRequest } from '../../common/captureRecords';
import { clearClipboard, readClipboardImage, writeClipboardImage } from '../clipboard/clipboardService';
import { hostLog } from '../hostLog';
import { handleCapture, noPayload } from './captureHost';
import { isCopyImageRequest } from './payloadChecks';

/** Only one byte in this many is hashed, because hashing the whole image would take too long. */
const SAMPLE_STEP = 1013;
const FNV_START = 2166136261;
const FNV_FACTOR = 16777619;

/** Hash of the capture that the host last put on the clipboard. */
let lastIdentity: string | null = null;
/**
 * IDs of the page that copied the capture to the clipboard, and of the capture's editor. Only these pages may replace
 * it with an edited version.
 */
const lastOwners = new Set<number>();

/**
 * Called when the capture on the clipboard opens in an editor. The editor may then replace it with the edited version.
 */
export function addClipboardOwner(pageId: number): void {
  lastOwners.add(pageId);
}

/** Returns a hash by which two images can be compared without keeping them. Null for an empty image. */
function captureClipboardIdentity(image: NativeImage): string | null {
  if (image.isEmpty()) return null;
  const { width, height } = image.getSize();
  const pixels = image.toBitmap();
  let hash = FNV_START;
  for (let index = 0; index < pixels.length; index += SAMPLE_STEP) {
    hash = Math.imul(hash ^ (pixels[index] as number), FNV_FACTOR) >>> 0;
  }
  return `${width}x${height}:${pixels.length}:${hash.toString(16)}`;
}

async function isOurCaptureOnClipboard(): Promise<boolean> {
  return lastIdentity !== null && captureClipboardIdentity(await readClipboardImage()) === lastIdentity;
}

/** True when the clipboard still holds the capture that the page has copied or is editing. */
export const isOnClipboard = async (pageId: number): Promise<boolean> =>
  lastOwners.has(pageId) && isOurCaptureOnClipboard();

export async function copyCaptureToClipboard(
  { dataUrl, onlyIfCaptureStillOnClipboard }: CopyImageRequest,
  pageId: number,
): Promise<{ written: boolean }> {
  const image = nativeImage.createFromDataURL(dataUrl);
  if (image.isEmpty()) throw new Error('Clipboard image data is empty');
  if (onlyIfCaptureStillOnClipboard && !(await isOnClipboard(pageId))) {
    hostLog.info('[IPC:copyImageToClipboard] clipboard no longer holds our capture — left alone');
    return { written: false };
  }
  await writeClipboardImage(image);
  lastIdentity = captureClipboardIdentity(image);
  lastOwners.clear();
  lastOwners.add(pageId);
  return { written: true };
}

/**
 * Called when the user has saved a capture to copy its link. Removes the image from the clipboard at once, so that the
 * user can't paste it by mistake before the link is ready.
 */
export async function onCopyLinkSaved(): Promise<void> {
  try {
    if (!(await isOurCaptureOnClipboard())) return;
    clearClipboard();
    lastIdentity = null;
    hostLog.info('[IPC:copyLink] our capture taken off the clipboard');
  } catch (error) {
    hostLog.warn('[IPC:copyLink] could not release the clipboard', error);
  }
}

async function readForEditor(): Promise<CapturedImage | null> {
  const image = await readClipboardImage();
  if (image.isEmpty()) {
    hostLog.info('[IPC:readClipboardImage] clipboard holds no image');
    return null;
  }
  const { width, height } = image.getSize();
  hostLog.info('[IPC:readClipboardImage] image on clipboard', { width, height });
  return { dataUrl: image.toDataURL(), width, height, capturedAt: new Date().toISOString() };
}

export function installCaptureClipboardHandlers(): void {
  const refusal = 'Invalid clipboard image payload';
  handleCapture(channels.copyImageToClipboard, isCopyImageRequest, refusal, (request, { sender }) =>
    copyCaptureToClipboard(request, sender.id),
  );
  handleCapture(channels.readClipboardImage, noPayload, '', readForEditor);
}

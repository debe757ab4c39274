/*
 * Photographs a rectangle with the screencapture program of macOS, which writes a PNG to a
 * temporary folder, and returns the content of that file as a data URL. Obstacles such as another
 * platform, a missing permission, an empty region or a failed run give null instead of an error,
 * so that the caller can capture in another way.
 */
import { execFile } from 'node:child_process';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { nativeImage } from 'electron';
import type { Area, CapturedImage } from '../../../common/captureRecords';
import { messageOf } from '../../../common/messageOf';
import { hostLog } from '../../hostLog';
import { screenPermissionStatus } from '../permissions';

const TOOL = '/usr/sbin/screencapture';
/**
 * execFile stops the tool after this time and rejects, which ends in null like other failures.
 */
const LONGEST_RUN_MS = 5000;
const run = promisify(execFile);

interface Options {
  enabled: boolean;
  scaleFactor?: number;
}

/** Returns the region for macOS's screenshot tool, rounded to whole points. Null when it is empty or invalid. */
function regionOf(rect: Area): string | null {
  // The edges are rounded outwards, so that partly covered points are included. With x 10.4 and
  // width 20.2, the left edge is 10, the right one 31 and the width 21.
  const [left, top] = [Math.floor(rect.x), Math.floor(rect.y)];
  const width = Math.ceil(rect.x + rect.width) - left;
  const height = Math.ceil(rect.y + rect.height) - top;
  // The sum is not finite as soon as one of the four numbers is NaN or infinite, so one check is
  // enough.
  return width >= 1 && height >= 1 && Number.isFinite(left + top + width + height)
    ? [left, top, width, height].join(',')
    : null;
}

function isUsable(enabled: boolean): boolean {
  return (
    enabled &&
    process.platform === 'darwin' &&
    process.env.KV_REGION_CAPTURE_DESKTOPCAPTURER !== '1' &&
    screenPermissionStatus() === 'granted'
  );
}

/** Captures a region with macOS's own tool, which gives sharper images. Null when that is not possible. */
export async function captureRegionWithSystemTool(
  rect: Area,
  { enabled, scaleFactor }: Options,
): Promise<CapturedImage | null> {
  const region = isUsable(enabled) ? regionOf(rect) : null;
  if (!region) return null;
  const start = performance.now();
  let folder: string | null = null;
  try {
    folder = await mkdtemp(join(tmpdir(), 'kv-region-'));
    const file = join(folder, 'region.png');
    await run(TOOL, ['-x', `-R${region}`, file], { timeout: LONGEST_RUN_MS, windowsHide: true });
    const bytes = await readFile(file);
    const image = nativeImage.createFromBuffer(bytes);
    // Bytes that can't be decoded give an empty image, not an error.
    if (image.isEmpty()) {
      hostLog.warn('[screencapture] system region capture produced an empty image', { region });
      return null;
    }
    const size = image.getSize();
    const ms = Math.round(performance.now() - start);
    hostLog.info('[screencapture:timing] captureRegionWithSystemTool', { region, ms, ...size });
    return {
      dataUrl: `data:image/png;base64,${bytes.toString('base64')}`,
      ...size,
      capturedAt: new Date().toISOString(),
      ...(scaleFactor && { scaleFactor }),
    };
  } catch (error) {
    const message = messageOf(error);
    hostLog.warn('[screencapture] system region capture failed; falling back', { region, message });
    return null;
  } finally {
    // The folder is null if creating it failed. A failed deletion is ignored, so that it doesn't
    // replace the result.
    if (folder) await rm(folder, { recursive: true, force: true }).catch(() => {});
  }
}

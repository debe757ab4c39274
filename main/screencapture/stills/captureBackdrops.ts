import { setTimeout as wait } from 'node:timers/promises';
import { canUseTransparency } from '../windows/canUseTransparency';
import { captureAllScreenFrames, type FrameMap } from './displayFrames';

/** Milliseconds until a closed dialog has disappeared from the screen and can't be captured any more. */
const WINDOWS_GONE_MS = 100;

/**
 * Takes screenshots as backgrounds for the overlays. Returns undefined if windows can be transparent, because no
 * background is needed then.
 */
export async function captureBackdrops(): Promise<FrameMap | undefined> {
  if (canUseTransparency()) return undefined;
  await wait(WINDOWS_GONE_MS);
  return captureAllScreenFrames();
}

import { setTimeout as wait } from 'node:timers/promises';
import { canShowThrough } from '../windows/canShowThrough';
import { captureAllScreenFrames, type FrameMap } from './displayFrames';

/** Time in which a closed dialog disappears from the screen. */
const WINDOWS_GONE_MS = 100;

/** Takes screenshots as backgrounds for the overlays. Undefined where windows can be transparent. */
export async function captureBackdrops(): Promise<FrameMap | undefined> {
  if (canShowThrough()) return undefined;
  await wait(WINDOWS_GONE_MS);
  return captureAllScreenFrames();
}

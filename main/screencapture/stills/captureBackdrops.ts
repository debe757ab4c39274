import { setTimeout as wait } from 'node:timers/promises';
import { canShowThrough } from '../windows/canShowThrough';
import { captureAllScreenFrames, type FrameMap } from './displayFrames';

/** Until a dialog that led here is gone from the screen. */
const WINDOWS_GONE_MS = 100;

/** What overlays show where the screen can't be seen through them; nothing where it can. */
export async function captureBackdrops(): Promise<FrameMap | undefined> {
  if (canShowThrough()) return undefined;
  await wait(WINDOWS_GONE_MS);
  return captureAllScreenFrames();
}

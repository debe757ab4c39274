/*
 * Takes a new screenshot of a screen, a part of a screen or a window, and returns it encoded, with
 * a scale factor if one is known. Screens are looked up by resolveScreenSource, which may return
 * another source than the requested one. Windows must match their ID exactly, or an error names
 * that ID.
 */
import { screen } from 'electron';
import type { Area, CapturedImage } from '../../../common/captureRecords';
import { clampSelectionToFrame } from './displayFrames';
import {
  displayOf,
  hasUsableStill,
  isCapturableWindowName,
  listRawWindowSources,
  messageOf,
  resolveScreenSource,
} from './screenSources';
import { toCapturedImage } from './toCapturedImage';

export async function captureScreen({ sourceId }: { sourceId: string }): Promise<CapturedImage> {
  const source = await resolveScreenSource(sourceId);
  return toCapturedImage(source.thumbnail, displayOf(source)?.scaleFactor);
}

/** Captures a part of a screen. `selection` is in pixels of the screenshot. */
export async function captureArea({
  sourceId,
  selection,
}: {
  sourceId: string;
  selection: Area;
}): Promise<CapturedImage> {
  const source = await resolveScreenSource(sourceId);
  const { width, height } = source.thumbnail.getSize();
  // Uses the real size of this screenshot as the limit, and throws if no whole pixel of the
  // selection lies inside.
  const crop = source.thumbnail.crop(clampSelectionToFrame(selection, width, height));
  return toCapturedImage(crop, displayOf(source)?.scaleFactor);
}

/**
 * The display of a window isn't looked up here. The one under the pointer stands in for it, with 1
 * if its scale can't be read.
 */
function scaleAtPointer(): number {
  try {
    return screen.getDisplayNearestPoint(screen.getCursorScreenPoint()).scaleFactor || 1;
  } catch {
    return 1;
  }
}

export async function captureWindow({ sourceId }: { sourceId: string }): Promise<CapturedImage> {
  const sources = await listRawWindowSources().catch((error) => {
    const advice = 'Check Screen Recording permission and relaunch the app.';
    throw new Error(`Failed to capture window sources. ${advice} ${messageOf(error)}`);
  });
  const source = sources.find(({ id }) => id === sourceId);
  if (!source) throw new Error(`Window source not found: ${sourceId}`);
  // Some systems also list minimised windows, which can't be captured.
  if (!isCapturableWindowName(source.name) || !hasUsableStill(source)) {
    throw new Error(`Window source is not capturable: ${sourceId}`);
  }
  return toCapturedImage(source.thumbnail, scaleAtPointer());
}

/*
 * Captures an area by freezing the screen first and asking the user afterwards. `freezeDisplays`
 * collects one screenshot per display, the overlays show them during the selection, and the chosen
 * part is cropped from the matching one. If the overlays were thawed or that display has no
 * screenshot, `captureLiveSelection` captures the area once the overlays are gone. Both ways try
 * the system's tool first when it is allowed, and fall back to `captureAllScreenFrames`.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { type Display, nativeImage, screen } from 'electron';
import type { CapturedImage } from '../../../common/captureRecords';
import { hostLog } from '../../hostLog';
import { preloadEditorWindow } from '../editor/createEditorWindow';
import { captureRegionWithSystemTool } from '../stills/captureRegionWithSystemTool';
import {
  captureAllScreenFrames,
  cropScreenFrame,
  type DisplayFrame,
  type FrameMap,
  toFramePixels,
} from '../stills/displayFrames';
import { type AreaChoice, selectAreaOnScreens } from './selectAreaOnScreens';

/** Milliseconds until closed overlays have disappeared from the screen and can't be captured any more. */
const OVERLAYS_GONE_MS = 300;

/**
 * Returns null when the tool gives no screenshot, so that `freezeDisplays` can fill the gap for
 * this display alone.
 */
async function systemFrameOf({ bounds, scaleFactor }: Display): Promise<DisplayFrame | null> {
  const still = await captureRegionWithSystemTool(bounds, { enabled: true, scaleFactor });
  if (!still) return null;
  const { dataUrl, width, height, capturedAt } = still;
  return { image: nativeImage.createFromDataURL(dataUrl), width, height, scaleFactor, capturedAt };
}

/** Takes a screenshot of every display, with the system's own tool if possible. */
async function freezeDisplays(displays: readonly Display[], useNativeCapture: boolean): Promise<FrameMap> {
  // The keys are display ids as strings, so numeric ids must be converted before each lookup.
  const frames: FrameMap = new Map();
  if (useNativeCapture) {
    // The results have the same order as `displays`, which is why the loop below can match them by
    // index.
    const stills = await Promise.all(displays.map(systemFrameOf));
    for (const [index, { id }] of displays.entries()) {
      const still = stills[index];
      if (still) frames.set(String(id), still);
    }
  }
  // The size is checked too, because `every` is true for an empty list of displays.
  if (frames.size > 0 && displays.every(({ id }) => frames.has(String(id)))) return frames;
  // Read before the capture starts, so that all frames from it carry the same time.
  const capturedAt = new Date().toISOString();
  for (const [displayId, frame] of await captureAllScreenFrames()) {
    // Screenshots from the system's tool are kept. If the tool failed for only the second of two
    // displays, only that one is filled in here.
    if (!frames.has(displayId)) frames.set(displayId, { ...frame, capturedAt });
  }
  return frames;
}

/**
 * Takes a screenshot of every display, lets the user select an area, and returns that part of the screenshot. If the
 * overlays show the live screen by then, for example after a switch to another program, captures the live screen
 * instead.
 */
export async function captureAreaInteractive(useNativeCapture: boolean): Promise<CapturedImage> {
  const displays = screen.getAllDisplays();
  // Must come before the selection, or the overlays themselves would be in the screenshots.
  const frames = await freezeDisplays(displays, useNativeCapture);
  if (frames.size === 0) throw new Error('The screen could not be captured — please try again.');
  const choice = await selectAreaOnScreens(displays, undefined, frames, preloadEditorWindow);
  const frame = choice.thawed ? undefined : frames.get(String(choice.display.id));
  if (!frame) return captureLiveSelection(choice, useNativeCapture);
  // The selection is in screen coordinates, but the crop needs pixels of the screenshot, so it is
  // converted with the bounds of its display.
  const still = cropScreenFrame(frame, toFramePixels(choice.selection, choice.display.bounds, frame));
  // The image keeps the time at which the screen was frozen, which can be well before the crop is
  // made.
  return { ...still, capturedAt: frame.capturedAt ?? still.capturedAt };
}

async function captureLiveSelection(
  { display, selection }: AreaChoice,
  useNativeCapture: boolean,
): Promise<CapturedImage> {
  const start = performance.now();
  await wait(OVERLAYS_GONE_MS);
  const { scaleFactor, bounds } = display;
  const still = await captureRegionWithSystemTool(selection, { enabled: useNativeCapture, scaleFactor });
  if (still) return still;
  // Covers the fixed wait and also the attempt with the system's tool, so it can be clearly more
  // than 300.
  const waitedMs = Math.round(performance.now() - start);
  const frames = await captureAllScreenFrames();
  const frame = frames.get(String(display.id));
  if (!frame) {
    // The ids of the captured displays show in the log whether there were no frames at all or only
    // frames with other ids.
    const captured = [...frames.keys()];
    hostLog.warn('[screencapture] no captured frame for the display drawn on', { displayId: display.id, captured });
    throw new Error('That display could not be captured — please try the selection again.');
  }
  const crop = cropScreenFrame(frame, toFramePixels(selection, bounds, frame));
  const totalMs = Math.round(performance.now() - start);
  hostLog.info('[screencapture:timing] captureLiveSelection', { waitedMs, totalMs });
  return crop;
}

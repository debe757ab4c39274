import { readFileSync } from 'node:fs';
import { type Point, type Rectangle, screen } from 'electron';
import { clamp } from '../../common/clamp';
import { replaceFileSync } from '../../common/host/replaceFile';
import { isRecord } from '../../common/isRecord';
import { recordingControlsBounds } from '../screencapture/recording/recordingTransport';
import { findFreePosition } from '../screencapture/windows/findFreePosition';
import { isWithinReach } from '../sideWindows/isWithinReach';

const LOWEST = 48;
const TALLEST = 220;
const WIDEST = 480;
const NARROWEST = 240;
const EDGE = 16;
/** Pixels of the bar that must be visible on a display, so that the user can see and drag it. */
const GRIP = { width: 120, height: 24 };

/**
 * Returns the saved position if enough of the bar would be visible there. Otherwise, returns the top right corner of
 * the display with the mouse pointer.
 */
function wantedPlace(saved: Point | null): Rectangle {
  const { workArea } = screen.getDisplayNearestPoint(screen.getCursorScreenPoint());
  const size = { width: clamp(workArea.width - 2 * EDGE, NARROWEST, WIDEST), height: LOWEST };
  if (saved) {
    const place = { ...saved, ...size };
    if (screen.getAllDisplays().some((display) => isWithinReach(place, display.workArea, GRIP))) return place;
  }
  return { x: workArea.x + workArea.width - size.width - EDGE, y: workArea.y + EDGE, ...size };
}

export function placeCaptureBar(saved: Point | null): Rectangle {
  try {
    const place = wantedPlace(saved);
    const controls = recordingControlsBounds();
    return findFreePosition(place, controls ? [controls] : [], screen.getDisplayMatching(place).workArea);
  } catch {
    return { x: 80, y: 40, width: WIDEST, height: LOWEST };
  }
}

/** Gives the bar the height that its page needs, and moves it up if it would extend below the screen. */
export function fitCaptureBar(place: Rectangle, wanted: number): Rectangle {
  const height = clamp(Math.ceil(wanted), LOWEST, TALLEST);
  const { workArea } = screen.getDisplayMatching(place);
  const lowestTop = workArea.y + workArea.height - height;
  const isTooLow = height > place.height && place.y > lowestTop;
  return { ...place, y: isTooLow ? Math.max(lowestTop, workArea.y) : place.y, height };
}

/** Returns the saved position of the bar. Null when there is none or it is invalid. */
export function savedPosition(file: string): Point | null {
  try {
    const kept: unknown = JSON.parse(readFileSync(file, 'utf8'));
    const { x, y } = isRecord(kept) && isRecord(kept.position) ? kept.position : {};
    if (typeof x !== 'number' || typeof y !== 'number' || !Number.isFinite(x) || !Number.isFinite(y)) return null;
    return { x: Math.round(x), y: Math.round(y) };
  } catch {
    return null;
  }
}

export const saveCaptureBarPosition = (file: string, { x, y }: Point): void =>
  replaceFileSync(file, JSON.stringify({ version: 1, position: { x, y } }));

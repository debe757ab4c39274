/*
 * Computes the top left corner of the recording bar in screen coordinates, from the mode, the
 * recorded area and the free room around it. The first choice may lie partly outside the display,
 * so it's clamped at the end.
 */
import type { Point, Rectangle } from 'electron';
import type { RecordingBarRequest } from '../../../common/captureRecords';

export const RECORDING_BAR = { width: 780, height: 56 };
const MARGIN = 8;
const FULL_SCREEN_MARGIN = 40;

/** Places the bar below the recorded area or to its right if there is room, and always inside `display`. */
export function placeRecordingBar({ mode, captureRect }: RecordingBarRequest, display: Rectangle): Point {
  // The negated comparison also catches a size of NaN.
  if (!(display.width > 0 && display.height > 0)) return { x: 0, y: 0 };
  const { width, height } = RECORDING_BAR;
  const displayRight = display.x + display.width;
  const displayBottom = display.y + display.height;

  const place = (): [x: number, y: number] => {
    if (mode === 'fullscreen') {
      return [Math.round(display.x + (display.width - width) / 2), displayBottom - height - FULL_SCREEN_MARGIN];
    }
    if (!captureRect || !(captureRect.width > 0 && captureRect.height > 0)) {
      return [display.x + MARGIN, displayBottom - height - MARGIN];
    }
    const right = captureRect.x + captureRect.width;
    const bottom = captureRect.y + captureRect.height;
    const hasRoomBelow = displayBottom - bottom >= height + MARGIN;
    const hasRoomRight = displayRight - right >= width + MARGIN;
    // An area ending at 900, 700 on a 1920 by 1080 display has room on both sides, which gives 900
    // + 8 - 780 = 128 and 708.
    if (hasRoomBelow) return [hasRoomRight ? right + MARGIN - width : right - width, bottom + MARGIN];
    if (hasRoomRight) return [right + MARGIN, Math.max(display.y, bottom - height)];
    return [right - width - MARGIN, bottom - height - MARGIN];
  };
  const [x, y] = place();
  // `start` is applied last, so on a display narrower than the bar, the bar begins at the left
  // edge and sticks out on the right.
  const within = (value: number, start: number, end: number) => Math.round(Math.max(start, Math.min(value, end)));
  return { x: within(x, display.x, displayRight - width), y: within(y, display.y, displayBottom - height) };
}

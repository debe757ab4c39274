/*
 * Finds a spot for the 64 by 274 controls next to a region given relative to the display's top
 * left corner. It tries right, left, below and above in that order, clamps the result and adds the
 * display's origin to get screen coordinates.
 */
import type { Rectangle } from 'electron';
import type { Area } from '../../../common/captureRecords';
import { clamp } from '../../../common/clamp';

const OVERLAY_BAR = { width: 64, height: 274 };
const MARGIN = 16;

/** Places the controls beside the recorded region, or over it if there is no room around it. */
export function placeOverlayBar(region: Area, display: Rectangle): Rectangle {
  const { width: barWidth, height: barHeight } = OVERLAY_BAR;
  const { width, height } = display;
  const right = region.x + region.width;
  const bottom = region.y + region.height;
  const place = (): [x: number, y: number] => {
    const fillsDisplay = region.width >= width - 2 && region.height >= height - 2;
    if (fillsDisplay) return [right - barWidth - MARGIN, region.y + MARGIN];
    if (width - right >= barWidth + MARGIN) return [right + MARGIN, region.y];
    if (region.x >= barWidth + MARGIN) return [region.x - barWidth - MARGIN, region.y];
    if (height - bottom >= barHeight + MARGIN) return [region.x, bottom + MARGIN];
    // Nothing checks the room above. If there is too little, the clamp pulls the bar down to 16
    // from the top, over the region.
    return [region.x, region.y - barHeight - MARGIN];
  };
  const [x, y] = place();
  const within = (value: number, room: number) => clamp(value, MARGIN, room - MARGIN);
  return {
    x: Math.round(display.x + within(x, width - barWidth)),
    y: Math.round(display.y + within(y, height - barHeight)),
    ...OVERLAY_BAR,
  };
}

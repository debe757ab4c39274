import type { Point, Rectangle, Size } from 'electron';
import type { Area } from '../../../common/captureRecords';
import { clamp } from '../../../common/clamp';

const GAP = 12;

/**
 * Places the bar beside the captured region, because the bar must not cover any part of it. If there is no room, the
 * bar is placed at the bottom of the work area.
 */
export function placeScrollControlBar(region: Area | null, area: Rectangle, bar: Size): Point {
  const place = (x: number, y: number): Point => ({
    x: Math.round(clamp(x, area.x + GAP, area.x + area.width - bar.width - GAP)),
    y: Math.round(clamp(y, area.y + GAP, area.y + area.height - bar.height - GAP)),
  });
  if (region) {
    const right = region.x + region.width;
    const bottom = region.y + region.height;
    const x = region.x + (region.width - bar.width) / 2;
    const y = region.y + (region.height - bar.height) / 2;
    const roomNeeded = { width: bar.width + 2 * GAP, height: bar.height + 2 * GAP };
    if (area.y + area.height - bottom >= roomNeeded.height) return place(x, bottom + GAP);
    if (region.y - area.y >= roomNeeded.height) return place(x, region.y - bar.height - GAP);
    if (area.x + area.width - right >= roomNeeded.width) return place(right + GAP, y);
    if (region.x - area.x >= roomNeeded.width) return place(region.x - bar.width - GAP, y);
  }
  return place(area.x + (area.width - bar.width) / 2, area.y + area.height);
}

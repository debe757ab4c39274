import { clamp } from '../../common/clamp';

const MOST_WIDE = 478;
const MOST_HIGH = 300;
const LEAST = 64;

const within = (value: number, most: number) => clamp(Math.round(value), LEAST, most);

/**
 * Returns the display size of an image or video. The space is reserved before the file loads, so that the text around
 * it doesn't move.
 */
export function mediaBoxSize(widthPx?: number | null, heightPx?: number | null) {
  if (!widthPx || !heightPx) return { width: MOST_WIDE, height: MOST_HIGH };
  const scale = Math.min(1, MOST_WIDE / widthPx, MOST_HIGH / heightPx);
  return { width: within(widthPx * scale, MOST_WIDE), height: within(heightPx * scale, MOST_HIGH) };
}

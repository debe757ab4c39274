const MOST_WIDE = 478;
const MOST_HIGH = 300;
const LEAST = 64;

const within = (value: number, most: number) => Math.min(Math.max(Math.round(value), LEAST), most);

/** The place of a picture or video, kept free before anything of it has come, so that the text around it never moves. */
export function mediaBoxSize(widthPx?: number | null, heightPx?: number | null) {
  if (!widthPx || !heightPx) return { width: MOST_WIDE, height: MOST_HIGH };
  const scale = Math.min(1, MOST_WIDE / widthPx, MOST_HIGH / heightPx);
  return { width: within(widthPx * scale, MOST_WIDE), height: within(heightPx * scale, MOST_HIGH) };
}

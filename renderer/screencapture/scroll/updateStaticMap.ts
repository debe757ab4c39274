import { BANDS, bandsDiffer, type FrameAnalysis } from './analyseFrame';

/** Describes what stays in place while the content moves, for example a header. */
export interface StaticMap {
  /** For each band of pixels, how often it has stayed the same although the content has moved. At most 255. */
  bands: Uint8Array;
  /** 1 for rows of a fixed bar at the top or bottom. */
  bars: Uint8Array;
}

export const emptyStaticMap = (height: number): StaticMap => ({
  bands: new Uint8Array(height * BANDS),
  bars: new Uint8Array(height),
});

const FULL_ROW = 29;
const LEAST_EVIDENCE = 3;

/**
 * Marks unchanged rows as part of a fixed bar if they are between two of its rows, or between the bar and the edge of
 * the view.
 */
function fillGaps(bars: Uint8Array, isFull: Uint8Array): void {
  const height = bars.length;
  const widest = Math.round(0.08 * height);
  let anchor: number | null = 0;
  for (let row = 0; row <= height; row++) {
    const isEnd = row === height;
    const isBar = !isEnd && bars[row] === 1;
    if (!isBar && !isEnd) {
      if (!isFull[row]) anchor = null;
      continue;
    }
    if (anchor !== null && (isBar || bars[anchor] === 1) && (anchor === 0 || isEnd || row - anchor <= widest)) {
      bars.fill(1, anchor, row);
    }
    anchor = row;
  }
}

/** Keeps only the marks of bars at the top and bottom of the view. All other marked rows belong to the content. */
function keepOuterBars(bars: Uint8Array): void {
  const first = bars.indexOf(0);
  if (first >= 0) bars.fill(0, first, bars.lastIndexOf(0) + 1);
}

/**
 * Updates the map of fixed elements after the content has moved up by `offset` rows between the frames `ref` and `cur`.
 */
export function updateStaticMap(map: StaticMap, ref: FrameAnalysis, cur: FrameAnalysis, offset: number): void {
  const { height } = cur;
  const isFull = new Uint8Array(height);
  const differ = (a: Float32Array, at: number, b: Float32Array, bAt: number) =>
    bandsDiffer(a[at] as number, b[bAt] as number);
  for (let row = 0; row < height; row++) {
    const hasBelow = row + offset >= 0 && row + offset < height;
    const hasAbove = row - offset >= 0 && row - offset < height;
    let matched = 0;
    let evidence = 0;
    for (let band = 0; band < BANDS; band++) {
      const cell = row * BANDS + band;
      if (differ(ref.bands, cell, cur.bands, cell)) {
        map.bands[cell] = 0;
        continue;
      }
      matched++;
      const below = cell + offset * BANDS;
      const above = cell - offset * BANDS;
      const wouldChange = hasBelow && differ(ref.bands, below, cur.bands, cell);
      const wouldHaveChanged = hasAbove && differ(cur.bands, above, cur.bands, cell);
      const isEvident =
        (wouldChange && differ(ref.bands, below, cur.bands, below)) ||
        (wouldHaveChanged && differ(ref.bands, above, cur.bands, above));
      if (isEvident) evidence++;
      const count = map.bands[cell] as number;
      if (cur.detail[cell] && (wouldChange || !hasBelow) && count < 255) map.bands[cell] = count + 1;
    }
    if (matched < FULL_ROW) map.bars[row] = 0;
    else {
      isFull[row] = 1;
      if (evidence > LEAST_EVIDENCE) map.bars[row] = 1;
    }
  }
  fillGaps(map.bars, isFull);
  keepOuterBars(map.bars);
}

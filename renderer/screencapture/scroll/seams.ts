import { BANDS, type FrameAnalysis, pixelsDiffer } from './analyseFrame';
import type { StaticMap } from './updateStaticMap';

/**
 * The content or the scroll bar of a frame. Each is added to the tall image on its own, because the scroll bar doesn't
 * move with the content.
 */
export interface Column {
  x: number;
  width: number;
  bands: { from: number; to: number };
  holdsScrollBar: boolean;
}

/** Estimates how much of a row of pixels belongs to fixed elements, such as a header. */
function staticRowScore(
  { luma, width }: FrameAnalysis,
  { bands }: StaticMap,
  row: number,
  column: Column,
  leastCount: number,
): number {
  const { from, to } = column.bands;
  let fixed = 0;
  for (let band = from; band < to; band++) if ((bands[row * BANDS + band] as number) >= leastCount) fixed++;
  let edges = 0;
  if (column.holdsScrollBar) {
    const start = row * width + column.x;
    for (let at = start; at < start + column.width - 1; at++) {
      if (pixelsDiffer(luma[at] as number, luma[at + 1] as number)) edges++;
    }
  }
  return fixed / (to - from) + edges / column.width;
}

const RUN_GAP = 3;

/** Returns a function that measures how badly a row of the frame `cur` matches a row of the frame `ref`. */
function rowFaults(ref: FrameAnalysis, cur: FrameAnalysis, column: Column): (row: number, target: number) => number {
  const { width } = cur;
  const { x: first, width: columnWidth, holdsScrollBar } = column;
  const before = ref.luma;
  const now = cur.luma;
  const differ = (a: Uint8Array, at: number, b: Uint8Array, bAt: number) =>
    pixelsDiffer(a[at] as number, b[bAt] as number);
  const hasEdge = (luma: Uint8Array, at: number) => differ(luma, at, luma, at + 1);

  return (row, target) => {
    const own = row * width;
    const other = target * width;
    const edge = (x: number) => (x < 0 ? 0 : Number(hasEdge(before, other + x)) - Number(hasEdge(now, own + x)));
    let [hard, soft, start, end, length, loose] = [0, 0, 0, 0, 0, 0];
    const closeRun = () => {
      let part = length > 0.2 * columnWidth ? loose : 0;
      if (edge(start - 1) + edge(end) > 0) part = length;
      soft += part;
      hard += length - part;
      length = 0;
      loose = 0;
    };
    const last = Math.min(first + columnWidth, width - 1);
    for (let x = first; x < last; x++) {
      if (differ(now, own + x, before, other + x)) {
        if (holdsScrollBar || !differ(before, other + x, now, other + x)) {
          if (length === 0) start = x;
          end = x;
          length++;
          if (differ(now, own + x, before, own + x)) loose++;
          continue;
        }
        hard++;
      } else if (holdsScrollBar && hasEdge(now, own + x) && !differ(now, own + x, before, own + x)) hard++;
      if (length > 0 && x - end > RUN_GAP) closeRun();
    }
    if (length > 0) closeRun();
    return (hard + 0.01 * soft) / columnWidth;
  };
}

/**
 * Returns how badly each row of the new frame `cur` matches the tall image, which already contains the earlier frame
 * `ref`.
 */
export function seamFaults(
  ref: FrameAnalysis,
  cur: FrameAnalysis,
  map: StaticMap,
  offset: number,
  column: Column,
): Float32Array {
  const { height } = cur;
  const faultOf = rowFaults(ref, cur, column);
  return Float32Array.from({ length: height }, (_, row) => {
    const target = row + offset;
    const isUnknown = target < 0 || target >= height || map.bars[target] === 1;
    return isUnknown ? staticRowScore(cur, map, row, column, 2) : faultOf(row, target);
  });
}

/**
 * Returns the running total of `faults`, with which `chooseSeam` compares ranges of rows. Rows in or near a fixed bar,
 * such as a header, get higher faults, so that `chooseSeam` avoids them.
 */
export function faultPrefix(faults: Float32Array, bars: Uint8Array): Float64Array {
  const height = faults.length;
  const reach = Math.round(0.02 * height);
  const sums = new Float64Array(height + 1);
  for (let row = 0; row < height; row++) {
    const isNearBar = bars[Math.max(0, row - reach)] || bars[Math.min(height - 1, row + reach)];
    const fault = Math.max(faults[row] as number, bars[row] as number, isNearBar ? 0.1 : 0);
    sums[row + 1] = (sums[row] as number) + fault;
  }
  return sums;
}

/**
 * Like `faultPrefix`, but for the first frame, which can't be compared with an earlier one. Its upper half counts as a
 * perfect match, so that later frames rarely replace this half.
 */
export function syntheticPrefix(frame: FrameAnalysis, map: StaticMap, column: Column): Float64Array {
  const middle = Math.floor(frame.height / 2);
  const faults = Float32Array.from({ length: frame.height }, (_, row) =>
    row < middle ? 0 : staticRowScore(frame, map, row, column, 1),
  );
  return faultPrefix(faults, map.bars.slice().fill(0, 0, middle));
}

/**
 * Returns the row of the new frame at which it is joined to the image. Avoids rows with fixed elements or mismatches,
 * because the joint would be visible there.
 */
export function chooseSeam(
  current: Float64Array,
  previous: Float64Array,
  fromRow: number,
  distance: number,
  count: number,
): number {
  const height = current.length - 1;
  const last = height - count;
  const between = (sums: Float64Array, start: number, end: number) => (sums[end] as number) - (sums[start] as number);
  let best = 0;
  let least = Number.POSITIVE_INFINITY;
  for (let start = 0; start <= last; start++) {
    const kept = Math.max(fromRow, Math.min(height, start + distance));
    const faults = between(previous, fromRow, kept) + between(current, start, start + count);
    const cost = faults + 0.000001 * Math.abs(start - last / 4);
    if (cost >= least) continue;
    least = cost;
    best = start;
  }
  return best;
}

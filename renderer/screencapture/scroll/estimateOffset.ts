import { BANDS, bandsDiffer, type FrameAnalysis } from './analyseFrame';
import type { StaticMap } from './updateStaticMap';
import { type MovingSpan, verifyOffsetFit } from './verifyOffsetFit';

export { verifyOffsetFit };

export interface Motion {
  /**
   * Rows by which the content has moved up since the last frame that was used. Frames are skipped while the content has
   * moved only a little.
   */
  travelled: number;
  /** Rows by which the content moved between the last two frames. */
  speed: number;
}

interface Difference {
  /**
   * Marks the bands of pixels that have changed. `before` is 1 where the earlier frame has a detail, such as text, and
   * `after` where the later frame has one.
   */
  before: Uint8Array;
  after: Uint8Array;
  moving: number;
  still: number;
  span: MovingSpan;
  changedBands: number;
}

function compareFrames(prev: FrameAnalysis, cur: FrameAnalysis, map: StaticMap): Difference {
  const { height } = cur;
  const before = new Uint8Array(height * BANDS);
  const after = new Uint8Array(height * BANDS);
  const bandsChanged = new Set<number>();
  let [moving, still, top, end] = [0, 0, -1, 0];
  for (let row = 0; row < height; row++) {
    let changes = 0;
    for (let band = 0; band < BANDS; band++) {
      const cell = row * BANDS + band;
      const flags = (prev.detail[cell] as number) + (cur.detail[cell] as number);
      if (!flags) continue;
      if (bandsDiffer(prev.bands[cell] as number, cur.bands[cell] as number)) {
        before[cell] = prev.detail[cell] as number;
        after[cell] = cur.detail[cell] as number;
        moving += flags;
        changes++;
        bandsChanged.add(band);
      } else if (map.bands[cell] === 0) still += flags;
    }
    if (changes <= 1) continue;
    if (top < 0) top = row;
    end = row + 1;
  }
  const span = top < 0 ? { top: 0, end: height } : { top, end };
  return { before, after, moving, still, span, changedBands: bandsChanged.size };
}

const MOST_ROWS = 110;
const CHECK_AFTER = 60;

/**
 * A row of one frame that is searched for in the other frame, to find out how far the content has moved. Only its
 * changed parts (`bands`) are compared.
 */
interface Probe {
  row: number;
  sign: 1 | -1;
  bands: number[];
  own: Float32Array;
  other: Float32Array;
}

/**
 * Returns the rows that have a mark in `marks`. If there are more than `MOST_ROWS`, returns evenly distributed ones.
 */
function markedRows(marks: Uint8Array): { row: number; bands: number[] }[] {
  const rows: { row: number; bands: number[] }[] = [];
  for (let row = 0; row * BANDS < marks.length; row++) {
    const bands: number[] = [];
    for (let band = 0; band < BANDS; band++) if (marks[row * BANDS + band]) bands.push(band);
    if (bands.length) rows.push({ row, bands });
  }
  const count = rows.length;
  if (count <= MOST_ROWS) return rows;
  return Array.from({ length: MOST_ROWS }, (_, place) => rows[Math.floor((place * count) / MOST_ROWS)]).filter(
    (entry) => entry !== undefined,
  );
}

/**
 * Returns the rows to search for in the other frame, in mixed order, so that a wrong offset is noticed after the first
 * few rows.
 */
function chooseProbes(prev: FrameAnalysis, cur: FrameAnalysis, { before, after }: Difference): Probe[] {
  const sides = [
    { rows: markedRows(after), sign: 1 as const, own: cur.bands, other: prev.bands },
    { rows: markedRows(before), sign: -1 as const, own: prev.bands, other: cur.bands },
  ];
  const longest = Math.max(...sides.map(({ rows }) => rows.length));
  const probes: Probe[] = [];
  for (let turn = 0; turn < longest; turn++) {
    for (const { rows, ...side } of sides) {
      const entry = turn < rows.length && rows[(37 * turn) % rows.length];
      if (entry) probes.push({ ...entry, ...side });
    }
  }
  return probes;
}

/** Returns which share of the compared pixel bands matches if the content has moved by `offset` rows. */
function scoreOffset(probes: readonly Probe[], { top, end }: MovingSpan, offset: number): number {
  let compared = 0;
  let matched = 0;
  // A plain loop, because this runs for every possible offset of every frame, and array methods would be several times
  // slower.
  for (let place = 0; place < probes.length; place++) {
    if (place === CHECK_AFTER && compared > 100 && matched < 0.08 * compared) break;
    const { row, sign, bands, own, other } = probes[place] as Probe;
    const target = row + sign * offset;
    if (target < top || target >= end) continue;
    const count = bands.length;
    compared += count;
    for (let mark = 0; mark < count; mark++) {
      const band = bands[mark] as number;
      if (!bandsDiffer(own[row * BANDS + band] as number, other[target * BANDS + band] as number)) matched++;
    }
  }
  return compared > 0 && compared >= Math.min(24, probes.length) ? matched / compared : 0;
}

interface Candidate {
  offset: number;
  fit: number;
}

const LEAST_SCORE = 0.35;
const LEAST_FIT = 0.6;
const MOST_PEAKS = 14;

function findCandidates(prev: FrameAnalysis, cur: FrameAnalysis, difference: Difference): Candidate[] {
  const { span } = difference;
  const radius = Math.floor(0.8 * cur.height);
  const probes = chooseProbes(prev, cur, difference);
  const scores = new Float64Array(2 * radius + 1);
  for (let offset = -radius; offset <= radius; offset++) {
    if (offset !== 0) scores[offset + radius] = scoreOffset(probes, span, offset);
  }
  const peaks: number[] = [];
  scores.forEach((score, place) => {
    const isBeaten = (step: number) => {
      const neighbour = scores[place + step] ?? 0;
      return neighbour > score || (neighbour === score && step < 0);
    };
    if (score >= LEAST_SCORE && ![-2, -1, 1, 2].some(isBeaten)) peaks.push(place);
  });
  return peaks
    .sort((a, b) => (scores[b] as number) - (scores[a] as number))
    .slice(0, MOST_PEAKS)
    .map((place) => ({ offset: place - radius, fit: verifyOffsetFit(prev, cur, span, place - radius) }))
    .filter(({ fit }) => fit >= LEAST_FIT)
    .sort((a, b) => b.fit - a.fit);
}

/**
 * Returns the offset that the edge of the changed rows shows. Null if details, such as text, have both left and entered
 * the view, or if the offset is unclear.
 */
function edgeOffset({ before, after }: Difference, height: number): number | null {
  const margin = 0.2 * height;
  const rowsOf = (marks: Uint8Array) => {
    const first = marks.indexOf(1);
    return first < 0 ? null : { first: Math.floor(first / BANDS), last: Math.floor(marks.lastIndexOf(1) / BANDS) };
  };
  const [gone, come] = [rowsOf(before), rowsOf(after)];
  if (gone && !come) {
    if (gone.last < height - margin) return gone.last + 1;
    if (gone.first > margin) return gone.first - height;
  }
  if (come && !gone) {
    if (come.first > margin) return height - come.first;
    if (come.last < height - margin) return -(come.last + 1);
  }
  return null;
}

/**
 * Repeated content, such as the lines of a table, can match at several offsets. Chooses the offset that continues the
 * previous motion, or returns `lost` if that is unclear.
 */
function chooseByMotion(near: readonly Candidate[], { travelled, speed }: Motion): number | 'lost' {
  const distance = ({ offset }: Candidate) => Math.abs(offset - travelled);
  const [closest, next] = [...near].sort((a, b) => distance(a) - distance(b)) as [Candidate, Candidate];
  const tolerance = Math.abs(next.offset - closest.offset) / 4;
  return distance(closest) <= tolerance && Math.abs(speed) <= tolerance ? closest.offset : 'lost';
}

/** Returns the number of rows by which the content has moved up between two frames. `lost` if that is unclear. */
export function estimateOffset(
  prev: FrameAnalysis,
  cur: FrameAnalysis,
  motion: Motion | null,
  map: StaticMap,
): number | 'still' | 'lost' {
  const { height } = cur;
  const difference = compareFrames(prev, cur, map);
  const { moving, still, changedBands } = difference;
  if (moving < 8 || (moving <= height / 4 && changedBands <= 4)) return 'still';
  const share = moving / (moving + still);
  if (share < 0.25) return 'still';

  const candidates = findCandidates(prev, cur, difference);
  const [best] = candidates;
  if (!best) {
    const { travelled, speed } = motion ?? { travelled: 0, speed: 0 };
    const edge = edgeOffset(difference, height);
    if (edge === null) return share < 0.4 ? 'still' : 'lost';
    return Math.abs(edge - travelled) <= Math.max(0.25 * height, 2 * Math.abs(speed)) ? edge : 'lost';
  }
  const window = Math.max(0.004, 0.3 * (1 - best.fit));
  const near = candidates.filter(({ fit }) => best.fit - fit <= window);
  if (near.length === 1) return best.offset;
  return motion ? chooseByMotion(near, motion) : 'lost';
}

import { type RefObject, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { followRange, growRange, learnHeight, rowAtHeight, shrinkRange } from './drawnRange';
import { heightBetween, type LoadedRows } from './loadedRows';
import type { Range } from './messageListLines';
import type { ScrollPosition } from './scrollPositions';

/**
 * How far rows are rendered beyond the visible part, as a multiple of its height: `NEXT` while the user scrolls, and
 * `AHEAD` when the browser is idle.
 */
const NEXT = 1;
const AHEAD = 3;
const KEPT = 8;
/**
 * When rows are farther away than this multiple of the visible height, all rows beyond `KEPT` are removed together.
 * This is as fast as removing a few.
 */
const MOST = KEPT + AHEAD;
/**
 * While fewer rows than this are rendered, an idle browser renders more of them in advance. Most conversations are then
 * rendered completely.
 */
const ALWAYS_DRAWN = 120;

interface Options {
  /** Returns the key of the message at which the list opens. Null to open it at the end. */
  startKey: () => string | null;
  /** Extends a range so that it doesn't split notices that are combined into one line. */
  toWhole: (range: Range) => Range;
}

export interface DrawnRows {
  /** The scrolling element. */
  box: RefObject<HTMLDivElement | null>;
  /** The element that contains only the drawn rows. */
  holder: RefObject<HTMLDivElement | null>;
  range: Range;
  /** Draws rows wherever empty space is visible. */
  fillView: () => void;
  followScroll: () => void;
  /**
   * Called when the browser is idle. Renders a few more rows above and below the rendered ones, until enough are ready
   * for scrolling.
   */
  drawAhead: () => void;
  /** Draws a row that is far out of view. False when it is already drawn or isn't in the list. */
  drawRow: (key: string) => boolean;
  /** Returns the first visible row and its position. */
  topRow: () => ScrollPosition | null;
}

interface Spare {
  above: number;
  below: number;
  /** Height of the scrolling element in pixels. */
  height: number;
}

/**
 * Height of the previous list in pixels. A new list uses it for its first rendering, because its own element doesn't
 * exist yet.
 */
let usualHeight = 0;

const isSame = (one: Range, other: Range) => one.first === other.first && one.end === other.end;

function rangeAround(rows: LoadedRows, key: string | null, height: number): Range {
  const last = Math.max(rows.keys.length - 1, 0);
  const found = key === null ? -1 : rows.keys.indexOf(key);
  const index = found < 0 ? last : found;
  return growRange(rows, { first: index, end: Math.min(index + 1, rows.keys.length) }, height, height);
}

/**
 * Renders only the rows near the visible part, and empty space in place of all other rows. If a row is higher or lower
 * than the space that it replaces, the browser keeps the visible rows in place.
 */
export function useDrawnRows(loaded: LoadedRows, { startKey, toWhole }: Options): DrawnRows {
  const { keys } = loaded;
  const box = useRef<HTMLDivElement>(null);
  const holder = useRef<HTMLDivElement>(null);
  const viewHeight = () => box.current?.clientHeight || usualHeight || window.innerHeight;
  const [drawn, setDrawn] = useState(() => ({ keys, range: rangeAround(loaded, startKey(), viewHeight()) }));

  // biome-ignore lint/correctness/useExhaustiveDependencies: only a changed list of messages requires another range
  const [wanted, isReplaced] = useMemo((): [Range, boolean] => {
    if (drawn.keys === keys) return [drawn.range, false];
    const followed = followRange(drawn.range, drawn.keys, keys);
    return [followed ?? rangeAround(loaded, startKey(), viewHeight()), !followed];
  }, [drawn, keys]);
  const range = toWhole(wanted);
  const now = useRef({ loaded, range });
  const isElsewhere = useRef(false);
  now.current = { loaded, range };

  const show = (next: Range) => {
    if (!isSame(next, now.current.range)) setDrawn({ keys: now.current.loaded.keys, range: next });
  };

  /** Returns how many pixels the drawn rows extend beyond the visible part. Negative where empty space is visible. */
  const measure = (): Spare | null => {
    const view = box.current?.getBoundingClientRect();
    const rows = holder.current?.getBoundingClientRect();
    if (!view?.height || !rows) return null;
    usualHeight = view.height;
    learnHeight(now.current.loaded, now.current.range, rows.height);
    return { above: view.top - rows.top, below: rows.bottom - view.bottom, height: view.height };
  };

  const fillView = () => {
    const spare = measure();
    if (!spare || (spare.above >= 0 && spare.below >= 0)) return;
    const { above, below, height } = spare;
    const { loaded: rows, range: shown } = now.current;
    if (above > -height && below > -height) {
      show(growRange(rows, shown, -above, -below));
      return;
    }
    const index = rowAtHeight(rows, heightBetween(rows, 0, shown.first) + above);
    isElsewhere.current = true;
    show(growRange(rows, { first: index, end: index + 1 }, height / 2, 2 * height));
  };

  // When heights change, the browser keeps one element in place. If all visible rows are new, this is the empty space
  // around them, and the rows would move. Scrolling by one pixel makes the browser choose a row.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only once for each range, or the view would slowly scroll away
  useLayoutEffect(() => {
    if (!(isElsewhere.current || isReplaced) || !box.current) return;
    isElsewhere.current = false;
    if (isReplaced) setDrawn({ keys, range: wanted });
    const { scrollTop } = box.current;
    box.current.scrollTop = scrollTop + 1;
    if (box.current.scrollTop === scrollTop) box.current.scrollTop = scrollTop - 1;
  }, [wanted]);

  /** Renders rows until the given heights above and below are filled, and removes rows that are far away. */
  const grow = (spare: Spare, above: number, below: number) => {
    const { loaded: rows, range: shown } = now.current;
    const grown = growRange(rows, shown, above, below);
    const far = KEPT * spare.height;
    const isLong = Math.max(spare.above, spare.below) > MOST * spare.height;
    if (isLong || !isSame(grown, shown)) show(shrinkRange(rows, grown, spare.above - far, spare.below - far));
  };

  const followScroll = () => {
    const spare = measure();
    if (!spare) return;
    const { above, below, height } = spare;
    if (above < 0 || below < 0) flushSync(fillView);
    else grow(spare, NEXT * height - above, NEXT * height - below);
  };

  const drawAhead = () => {
    const spare = measure();
    if (!spare) return;
    const { first, end } = now.current.range;
    const most = (end - first < ALWAYS_DRAWN ? KEPT : AHEAD) * spare.height;
    const wants = (space: number) => Number(space < most);
    grow(spare, wants(spare.above), wants(spare.below));
  };

  const drawRow = (key: string) => {
    const { loaded: rows, range: shown } = now.current;
    const index = rows.keys.indexOf(key);
    const isAway = index >= 0 && (index < shown.first || index >= shown.end);
    if (isAway) show(rangeAround(rows, key, viewHeight()));
    return isAway;
  };

  const topRow = () => {
    const top = box.current?.getBoundingClientRect().top ?? 0;
    for (const row of holder.current?.children ?? []) {
      const { top: rowTop, bottom } = row.getBoundingClientRect();
      if (row.id && bottom > top) return { id: row.id, below: rowTop - top };
    }
    return null;
  };

  return { box, holder, range, fillView, followScroll, drawAhead, drawRow, topRow };
}

import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { afterPaint } from '../afterPaint';
import { takeKeysAway } from './writing';

/** So long before a click people have seen where it is to fall. */
const AIM_MS = 500;

/** The rows of a list, and what stands between them. A search's own buttons make way for what people wait for. */
const ROWS = 'li, button:not(li button, [data-search-row])';

/** What lay where in a list, from a moment on. */
interface View {
  since: number;
  rows: ReadonlyArray<{ row: HTMLElement; box: DOMRect }>;
}

/** Some rows take clicks themselves. */
const buttonOf = (row: HTMLElement) => (row.matches('button, li[tabindex]') ? row : row.querySelector('button'));

const rowAt = ({ rows }: View, { clientX: x, clientY: y }: MouseEvent) =>
  rows.find(({ box }) => x >= box.left && x < box.right && y >= box.top && y < box.bottom)?.row ?? null;

const isSameView = ({ rows }: View, other: View) =>
  rows.length === other.rows.length &&
  rows.every(({ row, box }, at) => row === other.rows[at]?.row && box.top === other.rows[at].box.top);

/** Lets each click open the row that lay there when the person took aim. */
function watchAim(list: HTMLElement, openGone: (row: HTMLElement) => void) {
  let views: View[] = [];
  let stopLooking: (() => void) | null = null;
  let changedByHandAt = Number.NEGATIVE_INFINITY;
  let aimed: View | undefined;
  let pressed: HTMLElement | null = null;

  const look = () => {
    stopLooking = null;
    const since = performance.now();
    const found = [...list.querySelectorAll<HTMLElement>(ROWS)];
    const view = { since, rows: found.map((row) => ({ row, box: row.getBoundingClientRect() })) };
    const last = views.at(-1);
    if (last && isSameView(last, view)) return;
    if (since - changedByHandAt < AIM_MS) views = [];
    // Of the older ones the last alone can have been aimed at.
    const first = views.findLastIndex((each) => each.since <= since - AIM_MS);
    views = [...views.slice(Math.max(first, 0)), view];
  };
  const lookSoon = () => {
    stopLooking ??= afterPaint(look);
  };
  const forget = () => {
    changedByHandAt = performance.now();
    views = [];
  };
  /** Who scrolls, folds or searches knows what comes. */
  const changeByHand = () => {
    forget();
    lookSoon();
  };

  const press = (event: PointerEvent) => {
    // When it was pressed: a busy page hears of it later.
    const seen = views.findLast(({ since }) => since <= event.timeStamp - AIM_MS);
    // While nothing moves, it means what it falls on: a header may lie over rows.
    aimed = seen === views.at(-1) && !stopLooking ? undefined : seen;
    pressed = aimed ? rowAt(aimed, event) : null;
  };
  const click = (event: MouseEvent) => {
    const target = event.target as Element;
    const row = target.closest<HTMLElement>('li') ?? target.closest('button');
    const button = target.closest('button');
    const isInRow = button !== null && row !== null && button !== buttonOf(row);
    // The keyboard and programs count no clicks. Whoever lets go elsewhere has dragged, or thought better of it.
    const meant = aimed && event.detail > 0 && rowAt(aimed, event) === pressed ? pressed : null;
    if (!meant || meant === row) {
      if (isInRow || row === button) changeByHand();
      return;
    }
    event.preventDefault();
    event.stopImmediatePropagation();
    if (isInRow) return;
    if (meant.isConnected) buttonOf(meant)?.click();
    else openGone(meant);
  };

  const changes = new MutationObserver(lookSoon);
  changes.observe(list, { subtree: true, childList: true, attributeFilter: ['style'] });
  const sizes = new ResizeObserver(lookSoon);
  for (const each of [list, ...list.children]) sizes.observe(each);
  const listeners = new AbortController();
  const { signal } = listeners;
  // Thousands of rows aren't measured for each step of the way.
  list.addEventListener('scroll', forget, { signal, passive: true });
  list.addEventListener('scrollend', lookSoon, { signal });
  list.addEventListener('pointerdown', press, { signal, capture: true });
  list.addEventListener('click', click, { signal, capture: true });
  lookSoon();
  return {
    changeByHand,
    end() {
      changes.disconnect();
      sizes.disconnect();
      listeners.abort();
      stopLooking?.();
    },
  };
}

/**
 * For a list whose rows move by themselves: for a moment a click still means the row that lay there before. `order` names what
 * the person has chosen to see; `openGone` hears of a row that is no longer drawn.
 */
export function useAimedRows(
  list: RefObject<HTMLElement | null>,
  order: string,
  openGone: (row: HTMLElement) => void = takeKeysAway,
): void {
  const latest = useRef(openGone);
  const aim = useRef<ReturnType<typeof watchAim> | null>(null);
  useLayoutEffect(() => {
    latest.current = openGone;
  });
  useEffect(() => {
    if (!list.current) return;
    aim.current = watchAim(list.current, (row) => latest.current(row));
    return () => aim.current?.end();
  }, [list]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the order stands for what was done
  useEffect(() => aim.current?.changeByHand(), [order]);
}

import { useEffectEvent, useLayoutEffect, useReducer, useRef } from 'react';
import { flushSync } from 'react-dom';
import { forgetMoves, moveRows } from './movedRows';
import { isUserActionRecent, whenPointerRests } from './pointerActivity';
import { blockTyping } from './writing';

interface StableRowsOptions<Rows> {
  latest: Rows;
  /** Returns true if no visible row moves. New rows below don't count. */
  isStill: (shown: Rows, latest: Rows) => boolean;
  /** The search or filter that the user has chosen. When it changes, the new rows are shown immediately. */
  choice?: string;
  /** Called when the user clicks the place of a row that has just disappeared, because they meant that row. */
  openGone?: (row: HTMLElement) => void;
}

/**
 * Returns the rows to show in a list that changes by itself, such as the chat list. While the pointer moves, the order
 * stays the same, so that the user doesn't click the wrong row. Changes by the user are shown immediately.
 */
export function useStableRows<Rows>(options: StableRowsOptions<Rows>): Rows {
  const { latest, isStill, choice = '', openGone = blockTyping } = options;
  const drawn = useRef({ rows: latest, choice });
  /**
   * The latest rows, while the list still shows the previous ones. `isOwn` is true when the user has caused the change.
   */
  const awaited = useRef<{ rows: Rows; isOwn: boolean } | null>(null);
  /** True when the next render must show the new order, because the pointer rests or the user has caused the change. */
  const mayMove = useRef(false);
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const { current: before } = drawn;
  const isChosen = choice !== before.choice;
  const isFree = isChosen || mayMove.current || latest === before.rows || isStill(before.rows, latest);
  const openRow = useEffectEvent(openGone);

  useLayoutEffect(() => {
    if (isFree) {
      if (choice !== drawn.current.choice) forgetMoves();
      drawn.current = { rows: latest, choice };
      awaited.current = null;
      mayMove.current = false;
      return undefined;
    }
    const { current: last } = awaited;
    const isOwn = last && isStill(last.rows, latest) ? last.isOwn : isUserActionRecent();
    awaited.current = { rows: latest, isOwn };
    const move = () => {
      mayMove.current = true;
      redraw();
    };
    if (!isOwn) return whenPointerRests(() => moveRows(() => flushSync(move), openRow));
    // React renders again before the next frame, so the user never sees this render with the old order.
    moveRows(move, openRow);
    return undefined;
  }, [isFree, latest, choice, isStill]);

  return isFree ? latest : before.rows;
}

import { useEffectEvent, useLayoutEffect, useReducer, useRef } from 'react';
import { flushSync } from 'react-dom';
import { isDeed, whenHandRests } from './hand';
import { forgetMoves, moveRows } from './movedRows';
import { takeKeysAway } from './writing';

interface StillRows<Rows> {
  latest: Rows;
  /** Whether all that shows stays where it is. Rows may come below. */
  isStill: (shown: Rows, latest: Rows) => boolean;
  /** What the person has chosen to see. */
  choice?: string;
  /** Hears of a click on a row that isn't drawn any more. */
  openGone?: (row: HTMLElement) => void;
}

/**
 * For rows that move by themselves, as chats do with each message. They lie still while a hand is on its way to one of them,
 * and move once it rests. What the person does to rows, or chooses to see, shows at once.
 */
export function useStillRows<Rows>(options: StillRows<Rows>): Rows {
  const { latest, isStill, choice = '', openGone = takeKeysAway } = options;
  const drawn = useRef({ rows: latest, choice });
  /** What may move rows, and whether the person has done that. */
  const awaited = useRef<{ rows: Rows; isOwn: boolean } | null>(null);
  /** For the next drawing. */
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
    const isOwn = last && isStill(last.rows, latest) ? last.isOwn : isDeed();
    awaited.current = { rows: latest, isOwn };
    const move = () => {
      mayMove.current = true;
      redraw();
    };
    if (!isOwn) return whenHandRests(() => moveRows(() => flushSync(move), openRow));
    // Drawn before anybody sees the rows as they were.
    moveRows(move, openRow);
    return undefined;
  }, [isFree, latest, choice, isStill]);

  return isFree ? latest : before.rows;
}

import { useMemo, useRef } from 'react';
import { isUserAtWindow } from '../../../realtime/presence/userActivity';

interface Place {
  id: string | number;
  /** The time of the latest message. */
  at: number;
}

/**
 * Sorts conversations by the time of the message that was their latest when they appeared. Otherwise, a conversation
 * would move to the top when it gets a message while the user is reading it, and the list would scroll with it. While
 * `isLoaded` is false or the user is away, their present latest message counts.
 */
export function useShownOrder<Row>(latest: readonly Row[], placeOf: (row: Row) => Place, isLoaded = true) {
  const shown = useRef(new Map<Place['id'], number>());
  return useMemo(() => {
    const before = isLoaded && isUserAtWindow() ? shown.current : new Map<Place['id'], number>();
    const rows = latest.map((row) => {
      const { id, at } = placeOf(row);
      return { row, id, at: before.get(id) ?? at };
    });
    shown.current = new Map(rows.map(({ id, at }) => [id, at]));
    return rows.sort((one, other) => other.at - one.at).map(({ row }) => row);
  }, [latest, placeOf, isLoaded]);
}

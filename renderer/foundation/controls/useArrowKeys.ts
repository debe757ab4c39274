import { type FocusEvent, type KeyboardEvent, useRef, useState } from 'react';

const ROW = 'data-arrow-row';

/**
 * Returns the row that an arrow key, Home or End leads to. Undefined for other keys, and for the up arrow on the first
 * row.
 */
function nextRow(key: string, rows: readonly HTMLElement[], at: number): HTMLElement | undefined {
  const places: Record<string, number> = {
    ArrowDown: Math.min(at + 1, rows.length - 1),
    ArrowUp: at - 1,
    Home: 0,
    End: rows.length - 1,
  };
  return rows[places[key] ?? -1];
}

interface ArrowKeys {
  keys: readonly (string | number)[];
  /** Called when the user presses the up arrow on the first row. */
  onReachTop?: () => void;
}

/**
 * Makes a list of buttons a single tab stop. Arrow keys, Home and End move between the buttons. Each button needs its
 * key in `data-arrow-row`.
 */
export function useArrowKeys<List extends HTMLElement>({ keys, onReachTop }: ArrowKeys) {
  const list = useRef<List>(null);
  const [reached, setReached] = useState<string | null>(null);
  const tabStop = keys.map(String).find((key) => key === reached) ?? String(keys[0]);
  const rows = () => [...(list.current?.querySelectorAll<HTMLElement>(`[${ROW}]`) ?? [])];
  return {
    isTabStop: (key: string | number): boolean => String(key) === tabStop,
    focusFirst: () => rows()[0]?.focus(),
    listProps: {
      ref: list,
      onKeyDown(event: KeyboardEvent) {
        const all = rows();
        const at = all.indexOf(event.target as HTMLElement);
        const row = at < 0 ? undefined : nextRow(event.key, all, at);
        const leavesTop = at === 0 && event.key === 'ArrowUp' && onReachTop;
        if (!row && !leavesTop) return;
        event.preventDefault();
        if (row) row.focus();
        else onReachTop?.();
      },
      onFocus({ target }: FocusEvent) {
        const key = target.getAttribute(ROW);
        if (key !== null) setReached(key);
      },
    },
  };
}

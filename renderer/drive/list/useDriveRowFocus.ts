import {
  type FocusEvent as ReactFocusEvent,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import type { DriveItem } from '../state/driveState';
import { DRIVE_ROW_HEIGHT } from './DriveFileRow';

interface Reached {
  id: string;
  place: number;
}

/** Returns the row that contains an element, and its index in the list. */
export function rowOf(element: EventTarget): Reached | null {
  const row = (element as Element).closest<HTMLElement>('[data-drive-row]');
  return row && { id: row.dataset.driveRow ?? '', place: Number(row.ariaPosInSet) - 1 };
}

/** Returns the index of an item. It is rarely different from the last one, and searching thousands of items is slow. */
const placeOf = (items: DriveItem[], { id, place }: Reached): number =>
  items[place]?.id === id ? place : items.findIndex((item) => item.id === id);

function isSeen(list: HTMLElement | null, place: number): boolean {
  const { scrollTop = 0, clientHeight = 0 } = list?.parentElement ?? {};
  const top = place * DRIVE_ROW_HEIGHT - scrollTop;
  return top > -DRIVE_ROW_HEIGHT && top < clientHeight;
}

const bringIntoView = () => document.activeElement?.scrollIntoView?.({ block: 'nearest' });

const isLost = () => document.activeElement === document.body;

interface RowFocusOptions {
  items: DriveItem[];
  list: RefObject<HTMLElement | null>;
  /** The item that had the keyboard focus when the place was last shown. */
  focusedId: string | null;
  /** True when the previous list had the keyboard focus. */
  hadFocus: RefObject<boolean>;
  rememberPosition: DrivePanelModel['rememberPosition'];
}

/** Manages which row has the keyboard focus, or gets it when the user tabs into the list. */
export function useDriveRowFocus({ items, list, focusedId, hadFocus, rememberPosition }: RowFocusOptions) {
  const [reached, setReached] = useState<Reached | null>(() => {
    const place = focusedId === null ? -1 : items.findIndex(({ id }) => id === focusedId);
    return focusedId === null || place < 0 ? null : { id: focusedId, place };
  });
  const tabStop = reached ? Math.max(placeOf(items, reached), 0) : 0;

  const focusDrawn = (place: number, options?: FocusOptions): void => {
    const id = items[place]?.id ?? '';
    list.current?.querySelector<HTMLElement>(`[data-drive-name="${CSS.escape(id)}"]`)?.focus(options);
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: runs only when the place is opened
  useLayoutEffect(() => {
    if (reached || (hadFocus.current && isLost())) focusDrawn(tabStop, { preventScroll: true });
  }, []);

  /** The row with the keyboard focus. Needed because removing a focused row causes no event. */
  const held = useRef<Reached | null>(null);
  useEffect(() => {
    const element = list.current;
    // React's own event is missing when a closing dialog returns the focus.
    const hold = ({ target }: FocusEvent) => {
      const row = target && rowOf(target);
      // A renamed item may have moved out of sight.
      if (row && !held.current && !isSeen(element, row.place)) bringIntoView();
      // A row that is moved gets the focus again. The effect below needs its previous index.
      if (row?.id !== held.current?.id) held.current = row;
    };
    element?.addEventListener('focusin', hold);
    return () => element?.removeEventListener('focusin', hold);
  }, [list]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: rows are only moved or removed when the items change
  useLayoutEffect(() => {
    const before = held.current;
    if (!before) return;
    const place = placeOf(items, before);
    if (isLost()) {
      // If the focused row was removed, the next one now has its index.
      focusDrawn(place < 0 ? Math.min(before.place, items.length - 1) : place, { preventScroll: true });
    } else if (place >= 0 && place !== before.place) {
      held.current = { id: before.id, place };
      // Scrolls to the moved row, unless the user had scrolled away from it.
      if (isSeen(list.current, before.place)) bringIntoView();
    }
  }, [items]);

  return {
    tabStop,
    focusItem(place: number): void {
      const item = items[place];
      if (!item) return;
      // The row may not be rendered yet.
      flushSync(() => setReached({ id: item.id, place }));
      focusDrawn(place);
    },
    onFocus({ target }: ReactFocusEvent<HTMLElement>): void {
      const row = rowOf(target);
      // A control in an open menu has no row.
      if (!row) return;
      setReached(row);
      rememberPosition({ focusedId: row.id });
    },
    onBlur({ currentTarget, relatedTarget }: ReactFocusEvent<HTMLElement>): void {
      if (!currentTarget.contains(relatedTarget)) held.current = null;
    },
  };
}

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

/** The row that an element belongs to, and where it stands in its list, from 0. */
export function rowOf(element: EventTarget): Reached | null {
  const row = (element as Element).closest<HTMLElement>('[data-drive-row]');
  return row && { id: row.dataset.driveRow ?? '', place: Number(row.ariaPosInSet) - 1 };
}

/** An item's place, which is mostly its last one: a list of thousands isn't looked through for that. */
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
  /** The item that had the focus when the place was last shown. */
  focusedId: string | null;
  /** Whether the keys were in the list before this place was opened. */
  hadFocus: RefObject<boolean>;
  rememberPosition: DrivePanelModel['rememberPosition'];
}

/** Which row has the focus, or is where the Tab key enters the list. */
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

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as the place is opened
  useLayoutEffect(() => {
    if (reached || (hadFocus.current && isLost())) focusDrawn(tabStop, { preventScroll: true });
  }, []);

  /** The row with the focus: no event tells that it was taken away. */
  const held = useRef<Reached | null>(null);
  useEffect(() => {
    const element = list.current;
    // Nor does React tell of the focus that a dialog gives back as it goes.
    const hold = ({ target }: FocusEvent) => {
      const row = target && rowOf(target);
      // A renamed item may have another place in the order by then.
      if (row && !held.current && !isSeen(element, row.place)) bringIntoView();
      // Rows that change places take the focus anew: where it was is of use below.
      if (row?.id !== held.current?.id) held.current = row;
    };
    element?.addEventListener('focusin', hold);
    return () => element?.removeEventListener('focusin', hold);
  }, [list]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: rows are moved and taken away by another list alone
  useLayoutEffect(() => {
    const before = held.current;
    if (!before) return;
    const place = placeOf(items, before);
    if (isLost()) {
      // The row after the one that has gone has come into its place.
      focusDrawn(place < 0 ? Math.min(before.place, items.length - 1) : place, { preventScroll: true });
    } else if (place >= 0 && place !== before.place) {
      held.current = { id: before.id, place };
      // A renamed item is followed to its new place, but nobody is taken back from where they have scrolled.
      if (isSeen(list.current, before.place)) bringIntoView();
    }
  }, [items]);

  return {
    tabStop,
    focusItem(place: number): void {
      const item = items[place];
      if (!item) return;
      // The row may be far from those that are drawn.
      flushSync(() => setReached({ id: item.id, place }));
      focusDrawn(place);
    },
    onFocus({ target }: ReactFocusEvent<HTMLElement>): void {
      const row = rowOf(target);
      // A control in an open menu belongs to no row.
      if (!row) return;
      setReached(row);
      rememberPosition({ focusedId: row.id });
    },
    onBlur({ currentTarget, relatedTarget }: ReactFocusEvent<HTMLElement>): void {
      if (!currentTarget.contains(relatedTarget)) held.current = null;
    },
  };
}

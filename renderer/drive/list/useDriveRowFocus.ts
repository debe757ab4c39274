import {
  type FocusEvent as ReactFocusEvent,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { isInDialog } from '../../foundation/dialogs/useIsTopDialog';
import { isTextField } from '../../foundation/inputGuard/writing';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import type { DriveItem } from '../state/driveState';
import { DRIVE_ROW_HEIGHT } from './DriveFileRow';

interface Reached {
  id: string;
  place: number;
}

/** Returns the ID and the index of the row that contains an element. Null outside the rows. */
export function rowOf(element: EventTarget): Reached | null {
  const row = (element as Element).closest<HTMLElement>('[data-drive-row]');
  return row && { id: row.dataset.driveRow ?? '', place: Number(row.ariaPosInSet) - 1 };
}

/**
 * Returns the index of an item. The last known index is checked first, which usually avoids a slow search through
 * thousands of items.
 */
const placeOf = (items: DriveItem[], { id, place }: Reached): number =>
  items[place]?.id === id ? place : items.findIndex((item) => item.id === id);

function isSeen(list: HTMLElement | null, place: number): boolean {
  const { scrollTop = 0, clientHeight = 0 } = list?.parentElement ?? {};
  const top = place * DRIVE_ROW_HEIGHT - scrollTop;
  return top > -DRIVE_ROW_HEIGHT && top < clientHeight;
}

/** Scrolls to the whole row, because the focused button may be smaller. */
const bringIntoView = () => document.activeElement?.closest('[data-drive-row]')?.scrollIntoView?.({ block: 'nearest' });

const isLost = () => document.activeElement === document.body;

interface RowFocusOptions {
  items: DriveItem[];
  list: RefObject<HTMLElement | null>;
  /** ID of the item that had the keyboard focus when this folder or list was last shown. */
  focusedId: string | null;
  /** True when the previous list had the keyboard focus. The new list then gets it. */
  hadFocus: RefObject<boolean>;
  rememberPosition: DrivePanelModel['rememberPosition'];
}

/** Manages which row has the keyboard focus, and which row gets it when the user presses Tab to enter the list. */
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

  // biome-ignore lint/correctness/useExhaustiveDependencies: runs only when a folder or list is opened
  useLayoutEffect(() => {
    // The list also appears when the window becomes wider, possibly behind a dialog, and when the user ends a search in
    // the search field, where the next search may already be typed.
    if (isInDialog() || isTextField(document.activeElement)) return;
    if (reached || (hadFocus.current && isLost())) focusDrawn(tabStop, { preventScroll: true });
  }, []);

  /**
   * The row with the keyboard focus. Still set after this row was removed, because React doesn't call `onBlur` then.
   */
  const held = useRef<Reached | null>(null);
  useEffect(() => {
    const element = list.current;
    // React doesn't call `onFocus` when the focus moves while React is changing the page, so the browser's own event is
    // used.
    const hold = ({ target }: FocusEvent) => {
      const row = target && rowOf(target);
      // Renaming an item can move its row out of sight. The list scrolls to the row when the rename dialog returns the
      // keyboard focus.
      if (row && !held.current && !isSeen(element, row.place)) bringIntoView();
      // If the same row gets the keyboard focus again, `held` keeps the old index. The effect below needs it to detect
      // that the row has moved.
      if (row?.id !== held.current?.id) held.current = row;
    };
    element?.addEventListener('focusin', hold);
    // A row may have got the focus when the list was opened, before the listener was added.
    held.current = document.activeElement && rowOf(document.activeElement);
    return () => element?.removeEventListener('focusin', hold);
  }, [list]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: rows are only moved or removed when the items change
  useLayoutEffect(() => {
    const before = held.current;
    if (!before) return;
    const place = placeOf(items, before);
    if (isLost()) {
      // If the focused row was removed, the next row now has its index and gets the focus.
      focusDrawn(place < 0 ? Math.min(before.place, items.length - 1) : place, { preventScroll: true });
    } else if (place >= 0 && place !== before.place) {
      held.current = { id: before.id, place };
      // Scrolls to the row at its new position, unless the user had already scrolled away from it.
      if (isSeen(list.current, before.place)) bringIntoView();
    }
  }, [items]);

  return {
    tabStop,
    focusItem(place: number): void {
      const item = items[place];
      if (!item) return;
      // Only a rendered row can get the keyboard focus, so the row must be rendered first.
      flushSync(() => setReached({ id: item.id, place }));
      focusDrawn(place);
      // If the item already has the keyboard focus, `focus` doesn't scroll back to it.
      bringIntoView();
    },
    onFocus({ target }: ReactFocusEvent<HTMLElement>): void {
      const row = rowOf(target);
      // React also calls `onFocus` for an open menu, which is outside the rows.
      if (!row) return;
      setReached(row);
      rememberPosition({ focusedId: row.id });
    },
    onBlur({ currentTarget, relatedTarget }: ReactFocusEvent<HTMLElement>): void {
      if (!currentTarget.contains(relatedTarget)) held.current = null;
    },
  };
}

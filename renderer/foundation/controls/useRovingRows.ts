import { type FocusEvent, type KeyboardEvent, type MouseEvent, useRef, useState } from 'react';
import { tabOutOf } from './tabOutOf';
import { useGoneRow } from './useGoneRow';

const ROW = 'data-roving-row';
const OPEN_MENU = '[role="menu"]';
const MENU_ITEM_SELECTOR = '[role="menuitem"], [role="menuitemradio"], [role="menuitemcheckbox"]';
/**
 * The context-menu key sends both a keydown and a contextmenu event. The second event is ignored if it comes within
 * this many milliseconds, so that the menu opens only once.
 */
const REPEAT_MS = 400;

const later = (work: () => void) => setTimeout(work, 0);

function rowOf(list: HTMLElement, target: EventTarget | null): HTMLElement | null {
  const row = (target as HTMLElement | null)?.closest?.<HTMLElement>(`[${ROW}]`) ?? null;
  return row && list.contains(row) ? row : null;
}

const rowWith = (list: HTMLElement, key: string) => list.querySelector<HTMLElement>(`[${ROW}="${CSS.escape(key)}"]`);

function focusRow(row: HTMLElement | undefined): void {
  row?.focus({ preventScroll: true });
  row?.scrollIntoView({ block: 'nearest' });
}

function openMenuOf(row: HTMLElement): boolean {
  const toggle = row.querySelector<HTMLElement>('[data-row-menu-toggle]');
  if (!toggle) return false;
  toggle.click();
  later(() => row.querySelector<HTMLElement>(OPEN_MENU)?.querySelector<HTMLElement>(MENU_ITEM_SELECTOR)?.focus());
  return true;
}

interface RovingRows {
  keys: readonly string[];
  /** True when the first row is the initial tab stop. Otherwise it is the last row, as in a chat. */
  startsAtTop?: boolean;
  /** True when Tab also stops at controls between the rows, such as a "See all" button. */
  stopsBetween?: boolean;
  onReachTop?: () => void;
  /** Returns false for a row that still exists, but isn't rendered at the moment. */
  isGone?: (key: string) => boolean;
}

/**
 * Makes a long list of rows a single tab stop. Arrow keys, Home and End move between rows, Enter or Space opens a row's
 * menu, and Tab goes through the controls of a row. Each row needs its key in `data-roving-row`.
 */
export function useRovingRows({ keys, startsAtTop, stopsBetween, onReachTop, isGone }: RovingRows) {
  const [activeKey, setActiveKey] = useState<string | null>(null);
  const isPointer = useRef(false);
  const lastMenu = useRef<{ row: HTMLElement; at: number } | null>(null);
  const goneRow = useGoneRow({ keys, rowOf: rowWith, isGone });
  const current = activeKey !== null && keys.includes(activeKey) ? activeKey : keys.at(startsAtTop ? 0 : -1);

  /** Opens the menu at the mouse pointer, or next to the row's content if there are no coordinates. */
  function openContextMenu(row: HTMLElement, { clientX = 0, clientY = 0 } = {}): void {
    const last = lastMenu.current;
    if (last?.row === row && Date.now() - last.at < REPEAT_MS) return;
    lastMenu.current = { row, at: Date.now() };
    const target = row.querySelector('[data-row-context-target]');
    const event = { bubbles: true, cancelable: true, clientX, clientY };
    if (target) target.dispatchEvent(new window.MouseEvent('contextmenu', event));
    else openMenuOf(row);
  }

  function leaveInside(event: KeyboardEvent, row: HTMLElement): void {
    event.preventDefault();
    const from = event.target as HTMLElement;
    if (from.closest(OPEN_MENU)) return;
    later(() => {
      // A viewer that the user has just opened from this row may have taken the focus meanwhile.
      const dialog = document.activeElement?.closest('[aria-modal="true"]');
      if (row.isConnected && (!dialog || dialog.contains(row))) focusRow(row);
    });
  }

  function onKeyDown(event: KeyboardEvent<HTMLElement>): void {
    const list = event.currentTarget;
    const row = rowOf(list, event.target);
    if (!row) return;
    if (event.key === 'Tab' && !event.defaultPrevented) {
      tabOutOf(list, row, event, stopsBetween === true);
      return;
    }
    if (event.target !== row) {
      if (event.key === 'Escape') leaveInside(event, row);
      return;
    }
    const rows = [...list.querySelectorAll<HTMLElement>(`[${ROW}]`)];
    const at = rows.indexOf(row);
    const reactions: Record<string, () => void> = {
      ArrowUp: () => (at === 0 ? onReachTop?.() : focusRow(rows[at - 1])),
      ArrowDown: () => focusRow(rows[Math.min(at + 1, rows.length - 1)]),
      Home: () => focusRow(rows[0]),
      End: () => focusRow(rows.at(-1)),
      Enter: () => void openMenuOf(row),
      ' ': () => void openMenuOf(row),
      ContextMenu: () => openContextMenu(row),
      ...(event.shiftKey ? { F10: () => openContextMenu(row) } : {}),
    };
    const react = Object.hasOwn(reactions, event.key) ? reactions[event.key] : undefined;
    if (!react) return;
    event.preventDefault();
    react();
  }

  function onFocus(event: FocusEvent<HTMLElement>): void {
    const list = event.currentTarget;
    const row = rowOf(list, event.target);
    if (!row) return;
    // `event.relatedTarget` isn't used, because it may be a button that was just removed from its row. The focus would
    // then seem to come from outside the list.
    const cameFromOutside = !goneRow.isFocused();
    const wanted = current === undefined ? null : rowWith(list, current);
    // The list's tab stop is a single row. If Tab leads from outside the list to a button of another row, the focus
    // moves on to the tab stop. A text box keeps the focus, because the user wants to write there.
    const isPassing = event.target !== row && !event.target.matches('[role="textbox"]');
    if (cameFromOutside && !isPointer.current && isPassing && wanted && wanted !== row) {
      focusRow(wanted);
      return;
    }
    const key = row.getAttribute(ROW) ?? '';
    goneRow.onRowFocus(list, key);
    setActiveKey(key);
  }

  function onMouseDown(): void {
    isPointer.current = true;
    later(() => {
      isPointer.current = false;
    });
  }

  function onContextMenu(event: MouseEvent<HTMLElement>): void {
    const row = rowOf(event.currentTarget, event.target);
    if (!row || event.target !== row) return;
    event.preventDefault();
    openContextMenu(row, event);
  }

  return {
    tabIndexFor: (key: string): 0 | -1 => (key === current ? 0 : -1),
    listProps: { onKeyDown, onFocus, onBlur: goneRow.onBlur, onMouseDown, onContextMenu },
  };
}

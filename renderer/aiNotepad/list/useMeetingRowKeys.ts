/*
 * Moves the keyboard focus through a list that may render only part of its rows, and handles the
 * shortcuts of a row. A key press is traced to its note through the row's `data-note-row`
 * attribute; for a movement, `moveTo` picks the target and `focusRow` renders, reveals and focuses
 * it. The focus event then reaches `onFocus`, which keeps `focusedId`, and so the tab stop, in
 * step with the DOM.
 */
import { type FocusEvent, type KeyboardEvent, type RefObject, useLayoutEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { clamp } from '../../../common/clamp';
import { useReturnedRow } from '../../foundation/controls/returnedRow';
import { useGoneRow } from '../../foundation/controls/useGoneRow';
import { useFocusAfterRemoval } from '../controls/useFocusAfterRemoval';
import { isContextMenuKey, keyboardMenuAnchor, type MenuAnchor } from '../navigation/menuAnchors';
import type { NotepadMeeting } from '../records/meetingRecords';
import { currentNoteId, type ListLayout, noteWithId, rowWithId } from './listLayout';

const ROW = 'data-note-row';

/**
 * `CSS.escape` keeps special characters in an ID from breaking the selector. The result is null
 * while the row isn't rendered.
 */
const rowWith = (list: HTMLElement, id: string) => list.querySelector<HTMLElement>(`[${ROW}="${CSS.escape(id)}"]`);

interface MeetingRowKeys {
  list: RefObject<HTMLElement | null>;
  layout: ListLayout;
  selectedId: string | null;
  /** ID of the note for which the user is choosing another notebook. */
  movedId: string | null;
  onSelect: (note: NotepadMeeting) => void;
  onOpenMenu: (note: NotepadMeeting, anchor: MenuAnchor) => void;
  onDelete?: (note: NotepadMeeting) => void;
  onRename?: (note: NotepadMeeting) => void;
  onReadAhead?: (ids: string[]) => void;
}

/** Scrolls only as far as needed to show the whole row. */
export function revealRow(list: HTMLElement | null, layout: ListLayout, id: string): void {
  const row = rowWithId(layout, id);
  if (!list || !row) return;
  // The first row of a group is revealed with its heading: with the heading at 400, the row at 430
  // and `scrollTop` at 420, the list scrolls to 400.
  const heading = layout.groups.find(({ rowsBefore }) => layout.ids[rowsBefore] === id);
  const top = heading?.top ?? row.top;
  if (top < list.scrollTop) list.scrollTop = top;
  else list.scrollTop = Math.max(list.scrollTop, row.top + row.height - list.clientHeight);
}

/** Handles the arrow keys and shortcuts in the list. Tab reaches only one of the rows. */
export function useMeetingRowKeys(props: MeetingRowKeys) {
  const { list, layout, selectedId, movedId, onSelect, onOpenMenu, onDelete, onRename, onReadAhead } = props;
  const { ids } = layout;
  const [focusedId, setFocusedId] = useState<string | null>(null);
  const goneRow = useGoneRow({ keys: ids, rowOf: rowWith, keyNow: currentNoteId });
  // The row focused last wins, then the selected one, then the first. IDs that have left `ids` are
  // skipped, so only an empty list gives null.
  const tabStop =
    [focusedId && currentNoteId(focusedId), selectedId].find((id) => id !== null && ids.includes(id)) ?? ids[0] ?? null;

  function focusRow(id: string): void {
    // A distant row must be rendered before it can take the keyboard focus.
    flushSync(() => setFocusedId(id));
    // This sets the scroll position, and `preventScroll` keeps the browser from choosing another.
    revealRow(list.current, layout, id);
    if (list.current) rowWith(list.current, id)?.focus({ preventScroll: true });
  }

  const noteRemoved = useFocusAfterRemoval(ids, focusRow, currentNoteId);
  useReturnedRow('note', focusRow);
  // The note may disappear from the list as soon as the user has chosen a notebook.
  useLayoutEffect(() => {
    if (movedId !== null) noteRemoved(movedId);
  }, [movedId, noteRemoved]);

  function moveTo(at: number, from: number): void {
    const place = clamp(at, 0, ids.length - 1);
    const id = ids[place];
    if (id === undefined) return;
    focusRow(id);
    // The neighbour in the direction of travel is read first: from index 4 up to 3, the order is
    // 3, 2, 4. At either end, the missing neighbour is dropped.
    const step = place >= from ? 1 : -1;
    onReadAhead?.([id, ids[place + step], ids[place - step]].filter((each) => each !== undefined));
  }

  function onKeyDown(event: KeyboardEvent<HTMLElement>): void {
    const row = event.target as HTMLElement;
    // Read from the target itself, so a key pressed in an element inside the row is ignored.
    // `onFocus` does accept such elements.
    const id = row.getAttribute(ROW);
    const note = noteWithId(layout, id);
    if (id === null || !note) return;
    if (isContextMenuKey(event)) {
      event.preventDefault();
      onOpenMenu(note, keyboardMenuAnchor(row));
      return;
    }
    if (event.metaKey || event.ctrlKey || event.altKey) return;
    const at = ids.indexOf(id);
    const remove = () => {
      // Announced before the deletion, while `ids` still holds the note and its neighbours.
      noteRemoved(id);
      onDelete?.(note);
    };
    const reactions = new Map([
      ['ArrowDown', () => moveTo(at + 1, at)],
      ['ArrowUp', () => moveTo(at - 1, at)],
      ['Home', () => moveTo(0, at)],
      ['End', () => moveTo(ids.length - 1, at)],
      ['Enter', () => onSelect(note)],
      [' ', () => onSelect(note)],
      ['Delete', remove],
      ['Backspace', remove],
      ['F2', () => onRename?.(note)],
    ]);
    const react = reactions.get(event.key);
    if (!react) return;
    // Reached only for keys in the map, so Space and the arrows don't scroll the list, while Tab
    // keeps its normal effect.
    event.preventDefault();
    react();
  }

  function onFocus({ currentTarget, target }: FocusEvent<HTMLElement>): void {
    const id = target.closest(`[${ROW}]`)?.getAttribute(ROW);
    if (id == null) return;
    goneRow.onRowFocus(currentTarget, id);
    setFocusedId(id);
  }

  return { tabStop, focusRow, rowsProps: { onKeyDown, onFocus, onBlur: goneRow.onBlur } };
}

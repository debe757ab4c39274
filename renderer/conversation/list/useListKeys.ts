/*
 * Connects keyboard movement with a message list that draws only part of its rows. Roving
 * navigation receives the keys of the lines, and a wrapped key handler deals with Home and End
 * itself when the end they point to lies outside the drawn range.
 */
import type { KeyboardEvent } from 'react';
import { useRovingRows } from '../../foundation/controls/useRovingRows';
import { rovingKeyOf } from './ListLineView';
import type { LoadedRows } from './loadedRows';
import type { ListLine } from './messageListLines';
import { rowElementOf } from './rowElementOf';
import type { DrawnRows } from './useDrawnRows';

/** Lets the user move through all loaded messages with the keyboard, including those that aren't drawn. */
export function useListKeys(lines: readonly ListLine[], rows: DrawnRows, { keys }: LoadedRows) {
  const { first, end } = rows.range;
  const walked = lines.flatMap((line) => rovingKeyOf(line) ?? []);
  const roving = useRovingRows({
    keys: walked,
    // A row outside the drawn range isn't gone; only a key that is no longer loaded is.
    isGone: (key) => !keys.includes(key),
    // Scrolls up, so that older messages are drawn or loaded.
    onReachTop: () => rows.box.current?.scrollBy({ top: first > 0 ? -rows.box.current.clientHeight : -1e9 }),
  });
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const isRow = event.target instanceof Element && event.target.hasAttribute('data-roving-row');
    // With rows 40 to 100 drawn out of 300, both keys qualify. With rows 240 to 300, End goes to
    // the roving handler.
    const isAway = (event.key === 'Home' && first > 0) || (event.key === 'End' && end < keys.length);
    const away = isRow && isAway ? keys.at(event.key === 'Home' ? 0 : -1) : undefined;
    if (away === undefined) {
      roving.listProps.onKeyDown(event);
      return;
    }
    event.preventDefault();
    rowElementOf(away)?.focus({ preventScroll: true });
  };
  return { tabIndexFor: roving.tabIndexFor, listProps: { ...roving.listProps, onKeyDown } };
}

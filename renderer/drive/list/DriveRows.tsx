import { type DragEvent, type MouseEvent, type RefObject, useMemo, useRef, useState } from 'react';
import { MoreRows } from '../../foundation/controls/MoreRows';
import { useReturnedRow } from '../../foundation/controls/returnedRow';
import { useStableRows } from '../../foundation/inputGuard/useStableRows';
import { useStableActions } from '../../foundation/useStableActions';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import { driveItemKey, isSameItem } from '../state/driveItems';
import type { DriveItem, DriveItemPage } from '../state/driveState';
import { driveText } from '../text/driveText';
import { DRIVE_ROW_HEIGHT, DriveFileRow } from './DriveFileRow';
import styles from './DriveRows.module.css';
import { rangeSelection } from './rangeSelection';
import type { useDriveDropTarget } from './useDriveDropTarget';
import { useDriveListKeys } from './useDriveListKeys';
import { useDriveListPosition } from './useDriveListPosition';
import { useDriveRowFocus } from './useDriveRowFocus';
import { useNearItems } from './useNearItems';

interface DriveRowsProps {
  model: DrivePanelModel;
  page: DriveItemPage;
  drops: ReturnType<typeof useDriveDropTarget>;
  /** True when the previous list had the keyboard focus. The new list then gets it. */
  hadFocus: RefObject<boolean>;
}

const isStill = (shown: DriveItem[], latest: DriveItem[]): boolean =>
  shown.every((item, place) => latest[place] !== undefined && isSameItem(item, latest[place]));

/** Shows the items of a folder or list. There may be thousands, so only the rows near the visible area are rendered. */
export function DriveRows({ model, page, drops, hadFocus }: DriveRowsProps) {
  const { pagination } = page;
  const { state, selection, rememberPosition } = model;
  const [menuId, setMenuId] = useState<string | null>(null);
  const shown = useRef(page.items);
  // While a menu is open, the rows stay where they are. Otherwise, the menu would move with its row, and a click would
  // choose another action.
  const items = useStableRows({ latest: menuId === null ? page.items : shown.current, isStill });
  shown.current = items;
  const scroller = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLUListElement>(null);
  const { scrollTop, focusedId } = useDriveListPosition(scroller, rememberPosition);
  const near = useNearItems(scroller, DRIVE_ROW_HEIGHT, scrollTop);
  const { tabStop, focusItem, onFocus, onBlur } = useDriveRowFocus({
    items,
    list,
    focusedId,
    hadFocus,
    rememberPosition,
  });
  useReturnedRow('drive item', (id) => focusItem(items.findIndex((item) => item.id === id)));
  const anchorId = useRef<string | null>(null);
  const selected = useMemo(() => new Set(state.selected), [state.selected]);

  const toggle = ({ id }: DriveItem): void => {
    anchorId.current = id;
    selection(selected.has(id) ? state.selected.filter((other) => other !== id) : [...state.selected, id]);
  };
  const selectRange = (item: DriveItem): void => {
    const range = rangeSelection(items, anchorId.current, item.id);
    if (range) selection(range);
    else toggle(item);
  };
  const preview = (item: DriveItem): void => {
    // In a narrow window, the details would cover the list when the preview is closed.
    if (item.kind === 'file' && !item.deleted_at) void model.openPreview(item, !model.narrow);
  };
  const events = useStableActions({
    onToggle: toggle,
    onRange: selectRange,
    onPick(item: DriveItem, { ctrlKey, metaKey, shiftKey, currentTarget }: MouseEvent): void {
      if (ctrlKey || metaKey) toggle(item);
      else if (shiftKey) selectRange(item);
      else {
        anchorId.current = item.id;
        // The details then cover the end of the row, and in a narrow window the whole list. The second click of a double
        // click can therefore hit the details instead of the row.
        const previewIfCovered = ({ detail, target }: globalThis.MouseEvent) => {
          if (detail === 2 && !currentTarget.contains(target as Node)) preview(item);
        };
        window.addEventListener('mouseup', previewIfCovered, { once: true });
        void (item.kind === 'folder' && !item.deleted_at ? model.folder(item) : model.select(item));
      }
    },
    onPreview: preview,
    onMenu: ({ id }: DriveItem, isOpen: boolean) => setMenuId(isOpen ? id : null),
    onDragOver: (item: DriveItem, event: DragEvent) => drops.hover(event, item),
    onDrop: (item: DriveItem, event: DragEvent) => drops.release(event, item),
  });

  const onKeyDown = useDriveListKeys({ ...events, model, items, focusItem });

  const drawn = Math.max(Math.min(near.end, items.length) - near.first, 0);
  const places = Array.from({ length: drawn }, (_, at) => near.first + at);
  // The row with the keyboard focus stays rendered when the user scrolls away. Otherwise, the focus would be lost.
  if (!places.includes(tabStop)) places.push(tabStop);
  const { target, accepts } = drops;
  const hasMore = pagination.page < pagination.total_pages;
  return (
    <div ref={scroller} className={styles.scroller} data-testid="drive-list">
      <ul
        ref={list}
        className={styles.rows}
        data-moving-rows=""
        aria-label={driveText('files')}
        data-selecting={selected.size > 0 || undefined}
        style={{ height: items.length * DRIVE_ROW_HEIGHT }}
        onKeyDown={onKeyDown}
        onFocus={onFocus}
        onBlur={onBlur}
      >
        {places.map((place) => {
          const item = items[place] as DriveItem;
          const isTarget = target !== null && target.folder === item;
          return (
            <DriveFileRow
              key={driveItemKey(item)}
              {...events}
              model={model}
              item={item}
              place={place}
              count={items.length}
              isSelected={selected.has(item.id)}
              isTabStop={place === tabStop}
              isMenuOpen={item.id === menuId}
              isBusy={item.id === model.rowActionBusy}
              drop={isTarget ? (accepts ? 'accepts' : 'refuses') : undefined}
            />
          );
        })}
      </ul>
      {hasMore && (
        <>
          {!state.loading && !state.error && <MoreRows key={pagination.page} onNear={() => void model.more()} />}
          <button type="button" className={styles.more} disabled={state.loading} onClick={() => void model.more()}>
            {driveText(state.loading ? 'loading' : 'load_more')}
          </button>
        </>
      )}
    </div>
  );
}

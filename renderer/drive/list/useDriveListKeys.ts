import type { KeyboardEvent } from 'react';
import { letterOf } from '../../foundation/controls/letterOf';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import type { DriveItem } from '../state/driveState';
import { rowOf } from './useDriveRowFocus';

interface ListKeys {
  model: DrivePanelModel;
  items: DriveItem[];
  /** Moves the keyboard focus to the name of an item, even if its row is not rendered. */
  focusItem: (place: number) => void;
  onToggle: (item: DriveItem) => void;
  onRange: (item: DriveItem) => void;
  onMenu: (item: DriveItem, isOpen: boolean) => void;
}

/**
 * Returns the index of the item to which the Up, Down, Home or End key moves the keyboard focus. Undefined for other
 * keys.
 */
function nextPlace(key: string, place: number, count: number): number | undefined {
  const last = count - 1;
  // `place` is -1 when the keyboard focus is not on a name, but for example on a checkbox. The arrow keys then move it
  // to the first item.
  const isOnName = place >= 0;
  const places: Record<string, number> = {
    ArrowDown: isOnName ? Math.min(place + 1, last) : 0,
    ArrowUp: isOnName ? Math.max(place - 1, 0) : 0,
    Home: 0,
    End: last,
  };
  return places[key];
}

export function useDriveListKeys({ model, items, focusItem, onToggle, onRange, onMenu }: ListKeys) {
  function onRowKey(event: KeyboardEvent, item: DriveItem): boolean {
    const { key, shiftKey } = event;
    if (key === ' ' || key === 'Spacebar') (shiftKey ? onRange : onToggle)(item);
    else if (key === 'Enter' && item.kind === 'folder' && !item.deleted_at) void model.folder(item);
    else if (key === 'Enter') void model.openPreview(item, !model.narrow);
    else return false;
    return true;
  }

  return (event: KeyboardEvent<HTMLElement>): void => {
    const target = event.target as HTMLElement;
    // Ignores key presses in an open menu. React sends them here too, although the menu's element is outside the list.
    if (!event.currentTarget.contains(target)) return;
    const { key, ctrlKey, metaKey, altKey, shiftKey } = event;
    if (key === 'Escape') {
      if (model.state.detailVisible && model.state.detail) model.closeDetails();
      return;
    }
    const isWithKey = ctrlKey || metaKey;
    if (isWithKey && !altKey && letterOf(event) === 'a') {
      event.preventDefault();
      model.selection(items.map(({ id }) => id));
      return;
    }
    if (altKey || isWithKey) return;

    const ownPlace = rowOf(target)?.place ?? -1;
    const item = items[ownPlace];
    if (item && key === 'F10' && shiftKey) {
      event.preventDefault();
      onMenu(item, true);
      return;
    }
    const isOnName = target.matches('[data-drive-name]');
    // The list handles Enter and the space bar only on the name and the checkbox. On the other buttons in the row, such
    // as the menu button, these keys press the button.
    if (item && (isOnName || target.matches('input')) && onRowKey(event, item)) {
      event.preventDefault();
      return;
    }
    const place = nextPlace(key, isOnName ? ownPlace : -1, items.length);
    if (place === undefined) return;
    event.preventDefault();
    focusItem(place);
  };
}

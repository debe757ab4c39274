import type { DriveItem } from '../state/driveState';

/**
 * Returns the IDs of two items and of all items between them, in the order of the list. Null when one of the two is
 * missing.
 */
export function rangeSelection(items: DriveItem[], anchorId: string | null, targetId: string): string[] | null {
  const places = [anchorId, targetId].map((id) => items.findIndex((item) => item.id === id));
  if (places.includes(-1)) return null;
  return items.slice(Math.min(...places), Math.max(...places) + 1).map(({ id }) => id);
}

import type { DriveItem } from '../../server/apiSchemas/drive';

type ItemId = Pick<DriveItem, 'id' | 'drive_id'>;

/** True when both are the same item. The drives are compared too, because item IDs are only unique within a drive. */
export const isSameItem = (one: ItemId, other: ItemId): boolean =>
  one.id === other.id && one.drive_id === other.drive_id;

export const driveItemKey = ({ id, drive_id }: ItemId): string => `${drive_id}:${id}`;

/** Appends only those items that are not in `known` yet. */
export function joinItems(known: DriveItem[], others: DriveItem[]): DriveItem[] {
  const keys = new Set(known.map(driveItemKey));
  return [...known, ...others.filter((item) => !keys.has(driveItemKey(item)))];
}

/** Removes duplicates. Each item keeps its first position, but has its latest data. */
export function latestItems(items: DriveItem[]): DriveItem[] {
  return [...new Map(items.map((item) => [driveItemKey(item), item])).values()];
}

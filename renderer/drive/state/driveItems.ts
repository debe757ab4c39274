import type { DriveItem } from '../../server/apiSchemas/drive';

type ItemId = Pick<DriveItem, 'id' | 'drive_id'>;

/** Ids of items are a drive's own: another drive may give the same. */
export const isSameItem = (one: ItemId, other: ItemId): boolean =>
  one.id === other.id && one.drive_id === other.drive_id;

/** Names an item among those of several drives. */
export const driveItemKey = ({ id, drive_id }: ItemId): string => `${drive_id}:${id}`;

/** The known items, and of the others those that are new. */
export function joinItems(known: DriveItem[], others: DriveItem[]): DriveItem[] {
  const keys = new Set(known.map(driveItemKey));
  return [...known, ...others.filter((item) => !keys.has(driveItemKey(item)))];
}

/** Each item once, where it first stood, as it was read last. */
export function latestItems(items: DriveItem[]): DriveItem[] {
  return [...new Map(items.map((item) => [driveItemKey(item), item])).values()];
}

import type { DriveItem } from '../../server/apiSchemas/drive';

type ItemId = Pick<DriveItem, 'id' | 'drive_id'>;

/** Ids of items are a drive's own: another drive may give the same. */
export const isSameItem = (one: ItemId, other: ItemId): boolean =>
  one.id === other.id && one.drive_id === other.drive_id;

const keyOf = ({ id, drive_id }: ItemId) => `${drive_id}\n${id}`;

/** The known items, and of the others those that are new. */
export function joinItems(known: DriveItem[], others: DriveItem[]): DriveItem[] {
  const keys = new Set(known.map(keyOf));
  return [...known, ...others.filter((item) => !keys.has(keyOf(item)))];
}

/** Each item once, where it first stood, as it was read last. */
export function latestItems(items: DriveItem[]): DriveItem[] {
  return [...new Map(items.map((item) => [keyOf(item), item])).values()];
}

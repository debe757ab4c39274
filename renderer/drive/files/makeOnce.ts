import { HOUR_MS, MINUTE_MS } from '../../../common/durations';
import { postOrFind } from '../../server/lostResponses/postOrFind';
import {
  createDriveFolder,
  createDriveLink,
  type DriveLinkOptions,
  getDriveItem,
  listDriveItems,
  listDriveLinks,
  moveDriveItem,
  restoreDriveVersion,
} from '../service/driveService';
import type { DriveWork } from '../state/beginDriveWork';
import { selectDrivePage } from '../state/driveSelectors';
import { type DriveItem, type DriveLocation, type DriveState, driveLocationKey } from '../state/driveState';

/*
 * Repeating a request in this file could create a second folder, copy or link. So after a lost response, the app first
 * checks whether the server's list contains a new entry.
 */

/** Maximum difference in milliseconds between the server's clock and this computer's. */
const CLOCKS_APART_MS = 2 * MINUTE_MS;

const idsOf = (known: readonly { id: string }[] = []) => new Set(known.map(({ id }) => id));

/** Searches a list on the server page by page, for example the items of a folder. Null when no entry matches. */
async function findListed<Entry>(
  read: (page: number) => Promise<{ entries: Entry[]; pages: number }>,
  isIt: (entry: Entry) => boolean,
): Promise<Entry | null> {
  for (let page = 1; ; page += 1) {
    const { entries, pages } = await read(page);
    const found = entries.find(isIt);
    if (found || page >= pages) return found ?? null;
  }
}

const findItem = (token: DriveWork['token'], location: DriveLocation, isIt: (item: DriveItem) => boolean) =>
  findListed(async (page) => {
    const { items, pagination } = await listDriveItems(token, location, page);
    return { entries: items, pages: pagination.total_pages };
  }, isIt);

export const makeFolderOnce = ({ token, isCurrent: isWanted }: DriveWork, drive: DriveState, name: string) => {
  const { location } = drive;
  const { driveId, parentId } = location;
  return postOrFind<DriveItem, Set<string>>({
    key: `drive folder ${driveId} ${parentId} ${name}`,
    isWanted,
    post: () => createDriveFolder(token, driveId, parentId, name),
    known: () => idsOf(selectDrivePage(drive)?.items),
    find: (known) =>
      findItem(token, location, (item) => item.kind === 'folder' && item.name === name && !known.has(item.id)),
  });
};

/** Copies an item into a folder. The server may give the copy another name. */
export function copyOnce(
  { token, isCurrent: isWanted }: DriveWork,
  { drive_id, id, name, kind }: DriveItem,
  driveId: string,
  parentId: string | null,
  pages: DriveState['pages'],
) {
  const folder: DriveLocation = { kind: 'folder', driveId, parentId, query: '', mode: 'names' };
  const stem = name.replace(/(?<=.)\.[^.]*$/, '');
  const isLike = (item: DriveItem) => item.kind === kind && item.id !== id && item.name.includes(stem);
  return postOrFind<{ warnings: string[] }, { since: number; ids: Set<string> }>({
    key: `drive copy ${id} ${driveId} ${parentId}`,
    isWanted,
    post: () => moveDriveItem(token, drive_id, id, driveId, parentId, true),
    // Only loaded items are known to be older than the copy. Listing a large folder before each copy would take too
    // long.
    known: () => ({ since: Date.now() - CLOCKS_APART_MS, ids: idsOf(pages[driveLocationKey(folder)]?.items) }),
    find: async ({ since, ids }) => {
      const isNew = ({ id, created_at }: DriveItem) => !ids.has(id) && Date.parse(created_at ?? '') > since;
      return (await findItem(token, folder, (item) => isLike(item) && isNew(item))) && { warnings: [] };
    },
  });
}

/** Creates a link for people outside the company. */
export const makeLinkOnce = (
  { token, isCurrent: isWanted }: DriveWork,
  { drive_id, id }: DriveItem,
  options: DriveLinkOptions,
  links: DriveState['links'],
) => {
  const { expires_at, password, download_limit = null } = options;
  const read = async (page: number) => {
    const { external_links, pagination } = await listDriveLinks(token, drive_id, id, page);
    return { entries: external_links, pages: pagination.total_pages };
  };
  return postOrFind<DriveState['links'][number], Set<string>>({
    // A link with another password or download limit is a new link, so requesting it is no retry.
    key: `drive link ${JSON.stringify([id, password, download_limit])}`,
    isWanted,
    post: () => createDriveLink(token, drive_id, id, options),
    known: () => idsOf(links),
    find: (known) =>
      findListed(
        read,
        (link) =>
          !known.has(link.id) &&
          link.password_required === Boolean(password) &&
          (link.download_limit ?? null) === download_limit &&
          // A retry calculates the expiry time again, so it can differ slightly from that of the created link.
          Math.abs(Date.parse(link.expires_at ?? '') - Date.parse(expires_at)) < HOUR_MS,
      ),
  });
};

export const restoreVersionOnce = (
  { token, isCurrent: isWanted }: DriveWork,
  { drive_id, id, current_version_id }: DriveItem,
  versionId: string,
  versions: DriveState['versions'],
) => {
  const size = versions.find((version) => version.id === versionId)?.byte_size;
  return postOrFind<DriveItem, DriveItem['current_version_id']>({
    key: `drive version ${id} ${versionId}`,
    isWanted,
    post: () => restoreDriveVersion(token, drive_id, id, versionId),
    known: () => current_version_id,
    async find(known) {
      const item = await getDriveItem(token, drive_id, id);
      return item.current_version_id !== known && item.byte_size === size ? item : null;
    },
  });
};

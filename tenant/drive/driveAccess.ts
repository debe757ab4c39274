import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { refuse } from '../http/refuse';
import { type DriveRole, driveRoles } from './DriveSeed';
import { driveOf } from './driveOf';
import type { Drive, DriveItem } from './driveRecords';

/** Yields the item and all folders that contain it, up to the root of the drive. */
export function* withParentFolders(item: DriveItem | null): Generator<DriveItem> {
  for (let each = item; each; each = each.parent) yield each;
}

const rankOf = (role: DriveRole | null | undefined) => (role ? driveRoles.indexOf(role) : -1);

/**
 * Returns the highest role that the person has on the item or a folder that contains it. Null when the person has none.
 */
export function roleOn(item: DriveItem, person: Person): DriveRole | null {
  let best = -1;
  for (const each of withParentFolders(item))
    best = Math.max(best, rankOf(each.everybody), rankOf(each.grants.get(person)?.role));
  return driveRoles[best] ?? null;
}

export const hasDriveRole = (item: DriveItem, person: Person, role: DriveRole): boolean =>
  rankOf(roleOn(item, person)) >= rankOf(role);

export function checkDriveRole(item: DriveItem, person: Person, role: DriveRole): void {
  if (!hasDriveRole(item, person, role))
    refuse(403, 'forbidden', `You don’t have permission to do this with “${item.name}”.`);
}

/** Returns everyone who can open an item in this folder. `own` are the people with whom the item itself is shared. */
export function readersIn(company: Company, folder: DriveItem, own: Iterable<Person> = []): Set<Person> {
  const around = [...withParentFolders(folder)];
  if (around.some(({ everybody }) => everybody)) return new Set(company.people.values());
  return new Set([...own, ...around.flatMap(({ grants }) => [...grants.keys()])]);
}

/** Returns how many people would gain and lose access if the item moved to this folder. */
export function accessChange(company: Company, item: DriveItem, folder: DriveItem) {
  const before = readersIn(company, item);
  const after = readersIn(company, folder, item.everybody ? company.people.values() : item.grants.keys());
  return {
    gains: [...after].filter((person) => !before.has(person)).length,
    loses: [...before].filter((person) => !after.has(person)).length,
    capped: false,
  };
}

/**
 * Returns the time at which the item, or a folder that contains it, was moved to the trash. Null when it isn't in the
 * trash.
 */
export const trashedSince = (item: DriveItem): number | null =>
  [...withParentFolders(item)].find(({ trashedAt }) => trashedAt !== null)?.trashedAt ?? null;

export const isTrashed = (item: DriveItem): boolean => trashedSince(item) !== null;

/** Returns a drive. Fails with 404 when the person can't open it. */
export function findDrive(company: Company, id: unknown, me: Person): Drive {
  const drive = driveOf(company).drives.get(Number(id));
  return drive && roleOn(drive.root, me) ? drive : refuse(404, 'not_found', 'This drive is not available.');
}

/** Returns an item. Fails with 404 when the person can't see it. */
export function findItem(company: Company, id: unknown, me: Person): DriveItem {
  const item = driveOf(company).items.get(Number(id));
  return item && roleOn(item, me) ? item : refuse(404, 'not_found', 'This item is not available.');
}

/** Returns a folder that isn't in the trash. Without an id, returns the root of the drive. */
export function findFolder(company: Company, driveId: unknown, id: unknown, me: Person): DriveItem {
  if (id === null || id === undefined) return findDrive(company, driveId, me).root;
  const folder = findItem(company, id, me);
  const isThere = folder.kind === 'folder' && folder.drive.id === Number(driveId) && !isTrashed(folder);
  return isThere ? folder : refuse(404, 'not_found', 'This folder is not available.');
}

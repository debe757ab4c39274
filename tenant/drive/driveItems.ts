import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { refuse } from '../http/refuse';
import type { Blob } from '../recorder/blobs';
import { isTrashed } from './driveAccess';
import { driveSettings } from './driveConfig';
import { driveOf, nextDriveId } from './driveOf';
import type { Drive, DriveItem, DriveVersion } from './driveRecords';
import { planScan } from './scan';
import { emptyFolder } from './seedDrives';

const names = new Intl.Collator('en', { numeric: true });
const folderFirst = ({ kind }: DriveItem) => (kind === 'folder' ? 0 : 1);
export const byName = (one: DriveItem, other: DriveItem): number =>
  folderFirst(one) - folderFirst(other) || names.compare(one.name, other.name);

/** Returns the items in a folder, sorted and without deleted ones. */
export function childrenOf(folder: DriveItem): DriveItem[] {
  if (!folder.isSorted) folder.children.sort(byName);
  folder.isSorted = true;
  return folder.children.filter(({ trashedAt }) => trashedAt === null);
}

export function* filesBelow(item: DriveItem): Generator<DriveItem> {
  if (item.trashedAt !== null) return;
  if (item.kind === 'file') yield item;
  for (const child of item.children) yield* filesBelow(child);
}

/**
 * Returns the path of the folder that contains the item, for example "Plans/2026". Empty for items at the top of the
 * drive.
 */
export function pathOf(item: DriveItem): string {
  const folder = item.parent;
  if (!folder?.parent) return '';
  const above = pathOf(folder);
  return above ? `${above}/${folder.name}` : folder.name;
}

export const childNamed = (folder: DriveItem, name: string): DriveItem | undefined =>
  folder.children.find((child) => child.name === name && child.trashedAt === null);

/** Returns a name that is free in the folder, for example "Plan (1).docx" if "Plan.docx" exists. */
export function freeName(folder: DriveItem, name: string): string {
  const taken = new Set(folder.children.filter(({ trashedAt }) => trashedAt === null).map((child) => child.name));
  const [, stem = name, ending = ''] = /^(.+?)(\.[^.]+)?$/.exec(name) ?? [];
  let free = name;
  for (let count = 1; taken.has(free); count += 1) free = `${stem} (${count})${ending}`;
  return free;
}

export function checkName(name: string): string {
  if (name.length > 255 || /[/\\\0]/.test(name) || /^\.{1,2}$/.test(name)) {
    refuse(422, 'invalid_name', 'This name can’t be used. Names have at most 255 characters and no slashes.');
  }
  return name;
}

export function checkNameIsFree(folder: DriveItem, name: string): void {
  if (childNamed(folder, name)) refuse(409, 'name_taken', `There is already “${name}” in this folder.`);
}

export function touch(company: Company, item: DriveItem, by: Person): void {
  item.updatedAt = company.now();
  item.updatedBy = by;
}

export function addItem(company: Company, folder: DriveItem, kind: DriveItem['kind'], name: string, by: Person) {
  const item = emptyFolder(nextDriveId(company), folder.drive, folder, name, by, company.now());
  item.kind = kind;
  placeIn(folder, item);
  driveOf(company).items.set(item.id, item);
  return item;
}

function placeIn(folder: DriveItem, item: DriveItem): void {
  folder.children.push(item);
  folder.isSorted = false;
  item.parent = folder;
}

export function moveItem(item: DriveItem, folder: DriveItem): void {
  const from = item.parent;
  if (from) from.children = from.children.filter((child) => child !== item);
  placeIn(folder, item);
}

export function renameItem(company: Company, item: DriveItem, name: string, by: Person): void {
  item.name = name;
  if (item.parent) item.parent.isSorted = false;
  touch(company, item, by);
}

/**
 * Restores an item from the trash to its old folder. If this folder is in the trash too, uses the nearest parent folder
 * that isn't.
 */
export function restoreItem(item: DriveItem): void {
  let folder = item.parent ?? item.drive.root;
  while (folder.parent && isTrashed(folder)) folder = folder.parent;
  const name = freeName(folder, item.name);
  item.trashedAt = null;
  item.name = name;
  if (folder !== item.parent) moveItem(item, folder);
  folder.isSorted = false;
}

interface NewBytes {
  size: number;
  blob: Blob | null;
  contents?: DriveVersion['contents'];
  summary?: string | null;
}

/** Adds a version to a file. Deletes the oldest version if the file then has more versions than the company allows. */
export function addVersion(company: Company, file: DriveItem, by: Person, given: NewBytes): DriveVersion {
  const version: DriveVersion = {
    id: nextDriveId(company),
    number: (file.versions[0]?.number ?? 0) + 1,
    at: company.now(),
    by,
    summary: given.summary ?? null,
    scan: planScan(company, file.name),
    size: given.size,
    blob: given.blob,
    contents: given.contents ?? null,
  };
  file.versions.unshift(version);
  file.versions.length = Math.min(file.versions.length, driveSettings.version_retention_count);
  touch(company, file, by);
  return version;
}

function usedBytes(drive: Drive): number {
  let sum = 0;
  for (const file of filesBelow(drive.root)) for (const { size } of file.versions) sum += size;
  return sum;
}

export function checkQuota(drive: Drive, size: number): void {
  if (usedBytes(drive) + size > drive.quota)
    refuse(422, 'quota_exceeded', `There is not enough space in “${drive.name}”.`);
}

/**
 * Copies an item with its newest version, but without its shares. The original and the copy use the same stored file,
 * because versions never change.
 */
export function copyItem(company: Company, item: DriveItem, folder: DriveItem, name: string, by: Person): DriveItem {
  const copy = addItem(company, folder, item.kind, name, by);
  const [latest] = item.versions;
  if (latest)
    copy.versions = [{ ...latest, id: nextDriveId(company), number: 1, by, at: company.now(), summary: null }];
  // Skips the new copy. Otherwise, copying a folder into itself would never end.
  for (const child of childrenOf(item)) if (child !== copy) copyItem(company, child, copy, child.name, by);
  return copy;
}

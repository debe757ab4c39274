/*
 * Turns drive records into the plain objects that clients receive. Roles and trash state are
 * worked out through the parent folders at each call, so a payload reflects the moment it was made
 * and the person it was made for.
 */
import type { Company } from '../company/Company';
import { isoTime } from '../company/personPayload';
import type { Person } from '../company/records';
import { kindOf } from './contents/fileKinds';
import { roleOn, trashedSince } from './driveAccess';
import type { Drive, DriveItem, DriveVersion } from './driveRecords';
import { scanStatus } from './scan';

export const itemAddress = (company: Company, item: DriveItem): string =>
  `${company.address}/apps/drive/drives/${item.drive.id}/items/${item.id}`;

export function itemPayload(company: Company, item: DriveItem, me: Person) {
  const [version] = item.versions;
  const role = roleOn(item, me);
  const status = version ? scanStatus(company, version) : null;
  // This also covers a trashed parent folder. A file inside one gets a deletion time but isn't
  // restorable, because that needs its own trash mark.
  const trashedAt = trashedSince(item);
  // Folders have no version, so their status is null and they count as neither downloadable nor
  // previewable.
  const isOpen = status === 'clean' && trashedAt === null;
  return {
    id: item.id,
    drive_id: item.drive.id,
    parent_id: item.parent?.parent ? item.parent.id : null,
    name: item.name,
    kind: item.kind,
    content_type: version ? kindOf(item.name).type : null,
    byte_size: version?.size ?? null,
    current_version_id: version?.id ?? null,
    version_number: version?.number ?? null,
    role,
    owner_name: item.owner.name,
    updated_by_name: item.updatedBy.name,
    updated_at: isoTime(item.updatedAt),
    created_at: isoTime(item.createdAt),
    url: itemAddress(company, item),
    scan_status: status,
    can_download: isOpen,
    can_preview: isOpen,
    restorable: item.trashedAt !== null && (role === 'editor' || role === 'manager'),
    deleted_at: isoTime(trashedAt),
  };
}

export function drivePayload(drive: Drive, me: Person) {
  return {
    id: drive.id,
    name: drive.name,
    display_name: drive.owner === me ? 'My Drive' : drive.name,
    kind: drive.owner ? 'personal' : 'shared',
    role: roleOn(drive.root, me),
    owner_id: drive.owner?.id ?? null,
  };
}

/**
 * The scan status is computed at each call, so a version can become restorable later without any
 * change to its record.
 */
export const versionPayload = (company: Company, version: DriveVersion) => ({
  id: version.id,
  version_number: version.number,
  byte_size: version.size,
  created_at: isoTime(version.at),
  created_by_name: version.by.name,
  change_summary: version.summary,
  scan_status: scanStatus(company, version),
  can_restore: scanStatus(company, version) === 'clean',
});

/**
 * Pages count from 1. With 45 entries and 20 per page there are 3 pages, and page 3 holds the last
 * 5. An empty list still reports one page, and a page past the end has no items.
 */
export function pageOfDrive<Item>(all: readonly Item[], { page, per_page: size }: { page: number; per_page: number }) {
  const total = { total_pages: Math.max(1, Math.ceil(all.length / size)), total_count: all.length };
  return { items: all.slice((page - 1) * size, page * size), pagination: { page, per_page: size, ...total } };
}

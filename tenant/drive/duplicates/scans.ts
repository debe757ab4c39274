/*
 * Looks for duplicates below a folder in the background, reports what it found, and moves chosen
 * copies to Trash in a job that can be undone. A scan is stored and returned as `preparing` while
 * its search still runs, so clients read growing results from the same object through
 * `scanPayload`. `trashDuplicates` relies on the groups and version ids that the search left in
 * the scan. The receipt it returns collects the moved files, and `undoTrash` works from that list.
 */
import { DAY_MS } from '../../../common/durations';
import type { Company } from '../../company/Company';
import { perCompany } from '../../company/perCompany';
import { isoTime } from '../../company/personPayload';
import type { Person } from '../../company/records';
import { hasDriveRole, isTrashed } from '../driveAccess';
import { driveSettings } from '../driveConfig';
import { filesBelow, freeName, pathOf, restoreItem } from '../driveItems';
import { driveOf, nextDriveId } from '../driveOf';
import type { DriveItem } from '../driveRecords';
import { beginUndo, openReceipt, type Receipt, type Receipts, receiptPayload, runSteps } from '../receipts';
import { type DuplicateGroup, findDuplicates } from './findDuplicates';

export interface DuplicateScan {
  id: number;
  owner: Person;
  folder: DriveItem;
  status: 'preparing' | 'ready' | 'failed' | 'cancelled';
  scope: Set<DriveItem>;
  checked: number;
  /** True when there were too many files to read all of them. */
  isCapped: boolean;
  groups: DuplicateGroup[];
  /**
   * The newest version of each file when the search for duplicates began. Files that have changed since then are not
   * deleted.
   */
  compared: Map<DriveItem, number | undefined>;
  createdAt: number;
}

export const scansOf = perCompany(() => new Map<number, DuplicateScan>());
/** Groups that users marked as "not duplicates". Each key contains the user's id and the file ids. */
export const dismissedBy = perCompany(() => new Set<string>());
/**
 * The ids are sorted, so the same files give the same key in whatever order the search lists them.
 * The sort compares text: files 9 and 12 give `12,9` either way.
 */
export const duplicateGroupKey = (me: Person, { files }: DuplicateGroup): string =>
  `${me.id}: ${files
    .map(({ id }) => id)
    .sort()
    .join()}`;

export function startScan(company: Company, owner: Person, folder: DriveItem): DuplicateScan {
  // Only a search that is still preparing is reused. Once it is ready, failed or cancelled, the
  // next request starts a new one.
  const running = [...scansOf(company).values()].find(
    (each) => each.owner === owner && each.folder === folder && each.status === 'preparing',
  );
  if (running) return running;
  const scan: DuplicateScan = {
    id: nextDriveId(company),
    owner,
    folder,
    status: 'preparing',
    scope: new Set(filesBelow(folder)),
    checked: 0,
    isCapped: false,
    groups: [],
    compared: new Map(),
    createdAt: company.now(),
  };
  scansOf(company).set(scan.id, scan);
  // Not awaited, so the caller gets the scan at once. The `catch` turns a failure into a status
  // that clients can see, and keeps it from becoming an unhandled rejection.
  void look(company, scan).catch((failure) => {
    console.error('mock server: a search for duplicates failed', failure);
    scan.status = 'failed';
  });
  return scan;
}

async function look(company: Company, scan: DuplicateScan): Promise<void> {
  const all = [...filesBelow(scan.folder.drive.root)];
  // Covers the whole drive and not just the folder, because a group may contain copies from
  // elsewhere in the drive.
  scan.compared = new Map(all.map((file) => [file, file.versions[0]?.id]));
  for await (const { checked, isCapped, groups } of findDuplicates(company, all, scan.scope)) {
    // The status can change while the search is waiting. Returning here drops the latest groups
    // and also ends the generator, so no further files are read.
    if (scan.status !== 'preparing') return;
    // The search also counts files outside the folder. With 30 files read and 12 in the folder,
    // this shows 12.
    scan.checked = Math.min(checked, scan.scope.size);
    // Later results leave out `isCapped`, so a value that is already true has to be kept.
    scan.isCapped ||= isCapped === true;
    scan.groups.push(...groups.filter((group) => !dismissedBy(company).has(duplicateGroupKey(scan.owner, group))));
  }
  // Files with a unique size are never counted by the search, so the progress would otherwise stop
  // short of the total.
  scan.checked = scan.scope.size;
  scan.status = 'ready';
}

/**
 * Sorts the oldest file first. With equal times the shorter name wins, so `plan.txt` comes before
 * `plan (1).txt`.
 */
const isLater = (one: DriveItem, other: DriveItem) =>
  one.createdAt - other.createdAt || one.name.length - other.name.length;

function filePayload(scan: DuplicateScan, file: DriveItem, kept: DriveItem | null) {
  return {
    id: file.id,
    name: file.name,
    parent_id: file.parent?.parent ? file.parent.id : null,
    path: pathOf(file),
    byte_size: file.versions[0]?.size ?? 0,
    created_at: isoTime(file.createdAt),
    updated_at: isoTime(file.updatedAt),
    in_scope: scan.scope.has(file),
    shared_link_count: file.links.length,
    share_count: file.grants.size,
    stored_bytes_shared: false,
    suggested: kept && (file === kept ? 'keep' : 'trash'),
  };
}

export function scanPayload(scan: DuplicateScan) {
  // `filter` makes a new array, so sorting doesn't reorder the files in the scan itself. A group
  // with fewer than two files outside the Trash is left out, but it stays in the scan and shows up
  // again after an undo.
  const groups = scan.groups
    .map((group) => ({ ...group, files: group.files.filter((file) => !isTrashed(file)).sort(isLater) }))
    .filter(({ files }) => files.length > 1);
  return {
    id: scan.id,
    status: scan.status,
    drive_id: scan.folder.drive.id,
    parent_id: scan.folder.parent ? scan.folder.id : null,
    uses_contents: true,
    files_total: scan.scope.size,
    files_checked: scan.checked,
    capped: scan.isCapped,
    expires_at: isoTime(scan.createdAt + DAY_MS),
    groups: groups.map(({ key, kind, similarity, files }) => {
      // Only identical files get a suggestion, which is to keep the oldest. For other kinds this
      // is null, and so is `suggested` in each file.
      const kept = kind === 'identical' ? (files[0] ?? null) : null;
      return {
        key,
        kind,
        byte_size: kind === 'identical' ? (files[0]?.versions[0]?.size ?? 0) : null,
        similarity,
        files: files.map((file) => filePayload(scan, file, kept)),
      };
    }),
    failure: scan.status === 'failed' ? { code: 'failed', message: 'The search could not be finished.' } : null,
  };
}

export const duplicateReceipts = perCompany((): Receipts<DriveItem> => new Map());

interface TrashItem {
  id: number;
  group_key: string;
  confirm_shared?: true;
}

/**
 * The reasons `gone` and `no_permission` have no entry here, so they are reported without a
 * message.
 */
const messages: Record<string, string> = {
  would_empty_group: 'Moving these to Trash would leave no copy of this file.',
  already_trashed: 'This file is already in the Trash.',
  changed_since: 'This file changed after the scan, so it was left alone.',
  shared_not_confirmed: 'This copy is shared. Confirm to move it to Trash.',
};

export function trashDuplicates(company: Company, scan: DuplicateScan, requestId: string, items: TrashItem[]) {
  const { owner, folder } = scan;
  const given = { owner, drive: folder.drive, source: scan.id, requestId, total: items.length };
  const { receipt, isNew } = openReceipt(company, duplicateReceipts(company), given);
  if (!isNew) return receipt;
  const wanted = new Set(items.map(({ id }) => id));
  // If the user has selected all copies of a file, none of them is deleted. Otherwise, the file would be lost.
  const emptied = new Set(
    scan.groups
      .filter(
        ({ kind, files }) => kind === 'identical' && files.every((file) => isTrashed(file) || wanted.has(file.id)),
      )
      .map(({ key }) => key),
  );
  // Returns null when the file was moved, otherwise the first reason that applies. The file is
  // looked up when its step runs, so changes made during the job count too.
  const throwAway = ({ id, group_key, confirm_shared }: TrashItem): string | null => {
    const file = driveOf(company).items.get(id);
    if (!file) return 'gone';
    if (isTrashed(file)) return 'already_trashed';
    if (emptied.has(group_key)) return 'would_empty_group';
    if (!hasDriveRole(file, owner, 'editor')) return 'no_permission';
    // A file that was added after the search began isn't in `compared`, so it counts as changed as
    // well.
    if (scan.compared.get(file) !== file.versions[0]?.id) return 'changed_since';
    if (file.links.length + file.grants.size > 0 && !confirm_shared) return 'shared_not_confirmed';
    file.trashedAt = company.now();
    receipt.changed.push(file);
    return null;
  };
  const perform = (item: TrashItem) => {
    const reason = throwAway(item);
    if (reason) receipt.skipped.push({ id: item.id, reason, message: messages[reason] });
  };
  // The job continues after the receipt is returned. `runSteps` waits before each step, so no file
  // has been moved yet at that point.
  void runSteps(receipt, items, perform, 'done');
  return receipt;
}

export function undoTrash(company: Company, receipt: Receipt<DriveItem>): void {
  if (!beginUndo(company, receipt)) return;
  const renamed: { id: number; name: string }[] = [];
  const undo = { restored: 0, renamed, left: [] as { id: number; reason: string }[] };
  receipt.undo = undo;
  const bringBack = (file: DriveItem) => {
    if (file.trashedAt === null) {
      undo.left.push({ id: file.id, reason: 'moved_since' });
      return;
    }
    // Has to be determined before `restoreItem` puts the file back into the folder. The name
    // reported below is read afterwards, so it is the one the file ends up with.
    const isTaken = file.parent && freeName(file.parent, file.name) !== file.name;
    restoreItem(file);
    if (isTaken) renamed.push({ id: file.id, name: file.name });
    undo.restored += 1;
  };
  // Progress starts again and counts only moved files: if 7 of 10 were moved, the total becomes 7.
  void runSteps(receipt, receipt.changed, bringBack, 'undone');
}

export const duplicateReceiptPayload = (receipt: Receipt<DriveItem> | null) =>
  receipt && {
    ...receiptPayload(receipt),
    scan_id: receipt.source,
    trashed: receipt.changed.map((file) => ({
      id: file.id,
      parent_id: file.parent?.parent ? file.parent.id : null,
      restorable_until: isoTime(receipt.createdAt + driveSettings.trash_retention_days * DAY_MS),
    })),
  };

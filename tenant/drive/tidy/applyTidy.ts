/*
 * Moves files from a proposal's folder into the destinations a person accepted, and puts them back
 * on undo. Steps from the groups run one by one against a receipt, which collects what was moved
 * and what was skipped with a reason. Undo replays the receipt's moves in the other direction, so
 * it touches only files that really moved. Folders made along the way are remembered beside the
 * receipt, and undo trashes those that end up empty. Neither function waits for its steps, so a
 * receipt can still be filling when the caller gets it.
 */
import type { Company } from '../../company/Company';
import { perCompany } from '../../company/perCompany';
import { accessChange, hasDriveRole, isTrashed } from '../driveAccess';
import { addItem, childNamed, childrenOf, freeName, moveItem } from '../driveItems';
import { driveOf } from '../driveOf';
import type { DriveItem } from '../driveRecords';
import { beginUndo, openReceipt, type Receipt, type Receipts, receiptPayload, runSteps } from '../receipts';
import type { Proposal } from './proposals';

interface Move {
  item: DriveItem;
  from: DriveItem;
  to: DriveItem;
}

export type TidyReceipt = Receipt<Move>;

export const tidyReceipts = perCompany((): Receipts<Move> => new Map());
/** Folders that were created while sorting files, so that undoing can delete them. */
const madeFolders = new WeakMap<TidyReceipt, DriveItem[]>();

export interface TidyGroup {
  destination: { kind: 'new'; name: string; parent_id: number | null } | { kind: 'existing'; id: number };
  items: { id: number; confirm_access?: true }[];
}

export function applyTidy(company: Company, proposal: Proposal, requestId: string, groups: TidyGroup[]): TidyReceipt {
  const { owner, folder } = proposal;
  // Each step keeps a reference to its own group object, which later serves as the key in `made`.
  // Two groups with three and two items give five steps, and `total` is 5.
  const steps = groups.flatMap((group) => group.items.map((item) => ({ ...item, group })));
  const given = { owner, drive: folder.drive, source: proposal.id, requestId, total: steps.length };
  const { receipt, isNew } = openReceipt(company, tidyReceipts(company), given);
  // A receipt that already existed is returned as it is, so the steps are not run a second time.
  if (!isNew) return receipt;
  const made = new Map<TidyGroup, DriveItem>();
  madeFolders.set(receipt, []);

  const targetOf = (group: TidyGroup): DriveItem | string => {
    const { destination } = group;
    if (destination.kind === 'existing') return driveOf(company).items.get(destination.id) ?? 'gone';
    // Checked before the name, because the first file of a group creates the folder. The second
    // file would otherwise find that folder by name and be skipped as `folder_name_taken`.
    const known = made.get(group);
    if (known) return known;
    if (childNamed(folder, destination.name)) return 'folder_name_taken';
    const target = addItem(company, folder, 'folder', destination.name, owner);
    made.set(group, target);
    madeFolders.get(receipt)?.push(target);
    return target;
  };
  /** Moves a file. Returns null, or the reason why it can't be moved. */
  const place = (id: number, isConfirmed: boolean, group: TidyGroup): string | null => {
    const item = driveOf(company).items.get(id);
    if (!item) return 'gone';
    if (isTrashed(item)) return 'trashed';
    if (item.parent !== folder) return 'moved_since';
    if (!hasDriveRole(item, owner, 'editor')) return 'no_permission';
    // Comes after the checks on the file itself, because it can create the folder. A group whose
    // files are all gone or trashed therefore creates none.
    const target = targetOf(group);
    if (typeof target === 'string') return target;
    if (isTrashed(target)) return 'trashed';
    if (!hasDriveRole(target, owner, 'editor')) return 'no_permission';
    if (childNamed(target, item.name)) return 'name_taken';
    const { gains, loses } = accessChange(company, item, target);
    // Any change in who has access needs a confirmation for that item: with 2 gains and 0 losses,
    // an unconfirmed file stays where it is.
    if (gains + loses > 0 && !isConfirmed) return 'access_not_confirmed';
    moveItem(item, target);
    receipt.changed.push({ item, from: folder, to: target });
    return null;
  };
  void runSteps(
    receipt,
    steps,
    ({ id, confirm_access = false, group }) => {
      const reason = place(id, confirm_access, group);
      if (reason) receipt.skipped.push({ id, reason });
    },
    'done',
  );
  return receipt;
}

export function undoTidy(company: Company, receipt: TidyReceipt): void {
  if (!beginUndo(company, receipt)) return;
  const undo = { restored: 0, left: [] as { id: number; reason: string }[] };
  receipt.undo = undo;
  const putBack = ({ item, from, to }: Move) => {
    // A file that someone has moved or trashed since the tidy is left alone, so undo doesn't
    // override later work.
    if (item.parent !== to || isTrashed(item)) {
      undo.left.push({ id: item.id, reason: isTrashed(item) ? 'trashed' : 'moved_since' });
      return;
    }
    // The old name may be in use again in the original folder. It is chosen while the file is
    // still outside, so it competes only with the names already there.
    item.name = freeName(from, item.name);
    moveItem(item, from);
    undo.restored += 1;
  };
  // The folders can be judged only after all files were put back, since until then they still hold
  // them.
  void runSteps(receipt, receipt.changed, putBack, 'undone').then(() => {
    const made = madeFolders.get(receipt) ?? [];
    const empty = made.filter((folder) => childrenOf(folder).length === 0);
    // `??=` keeps the earlier time of a folder that is already in the trash.
    for (const folder of empty) folder.trashedAt ??= company.now();
    const kept = made.filter((folder) => !empty.includes(folder));
    const ids = (folders: DriveItem[]) => folders.map(({ id }) => id);
    receipt.undo = { ...undo, folders_removed: ids(empty), folders_kept: ids(kept) };
  });
}

/**
 * The top folder of a drive has no parent and is given to clients as null.
 */
const folderIdOf = (folder: DriveItem) => (folder.parent ? folder.id : null);

export const tidyReceiptPayload = (receipt: TidyReceipt | null) =>
  receipt && {
    ...receiptPayload(receipt),
    proposal_id: receipt.source,
    folders_created: (madeFolders.get(receipt) ?? []).map((folder) => ({
      id: folder.id,
      name: folder.name,
      parent_id: folder.parent && folderIdOf(folder.parent),
    })),
    moved: receipt.changed.map(({ item, from, to }) => ({
      id: item.id,
      from_parent_id: folderIdOf(from),
      to_parent_id: folderIdOf(to),
    })),
  };

export const accessRows = (company: Company, items: DriveItem[], folder: DriveItem) =>
  items.map((item) => ({ item_id: item.id, ...accessChange(company, item, folder) }));

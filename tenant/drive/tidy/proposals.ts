/*
 * Sorts the files of one folder into suggested groups without moving anything. Starting a proposal
 * registers it and returns at once, while a background run reads the files in small batches and
 * fills the same object. Clients follow `scanned` and `status` through the payload, which shows
 * the groups only when the run is ready. Setting the status to something other than `preparing` is
 * how a run is stopped, as it looks at the status before each file.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { Company } from '../../company/Company';
import { perCompany } from '../../company/perCompany';
import { isoTime } from '../../company/personPayload';
import type { Person } from '../../company/records';
import { accessChange } from '../driveAccess';
import { textOf } from '../driveBytes';
import { childrenOf, pathOf } from '../driveItems';
import { nextDriveId } from '../driveOf';
import type { DriveItem } from '../driveRecords';
import { scanStatus } from '../scan';
import { type Place, suggestFolder } from './suggestFolder';

/**
 * One day in milliseconds, counted from the creation of the proposal.
 */
const LIFETIME = 86_400_000;
const AT_ONCE = 12;
/**
 * The pause before every batch of `AT_ONCE` files. For 30 files it comes before the 1st, 13th and
 * 25th, so 180 ms in all.
 */
const PACE_MS = 60;
const MOST_FILES = 500;

interface Group extends Place {
  files: DriveItem[];
}

export interface Proposal {
  id: number;
  owner: Person;
  folder: DriveItem;
  status: 'preparing' | 'ready' | 'cancelled';
  total: number;
  scanned: number;
  groups: Map<string, Group>;
  left: { file: DriveItem; why: string }[];
  createdAt: number;
}

export const proposalsOf = perCompany(() => new Map<number, Proposal>());

export function startProposal(company: Company, owner: Person, folder: DriveItem): Proposal {
  // The same person asking again for the same folder gets the run that is still under way, instead
  // of a second one that reads the same files.
  const running = [...proposalsOf(company).values()].find(
    (each) => each.owner === owner && each.folder === folder && each.status === 'preparing',
  );
  if (running) return running;
  const proposal: Proposal = {
    id: nextDriveId(company),
    owner,
    folder,
    status: 'preparing',
    total: childrenOf(folder).filter(({ kind }) => kind === 'file').length,
    scanned: 0,
    groups: new Map(),
    left: [],
    createdAt: company.now(),
  };
  proposalsOf(company).set(proposal.id, proposal);
  void propose(company, proposal);
  return proposal;
}

async function propose(company: Company, proposal: Proposal): Promise<void> {
  const children = childrenOf(proposal.folder);
  const folders = children.filter(({ kind }) => kind === 'folder');
  // `total` counts all files, but only the first 500 are read. With 620 files, `scanned` ends at
  // 500 and the payload reports `capped`.
  const files = children.filter(({ kind }) => kind === 'file').slice(0, MOST_FILES);
  for (const file of files) {
    if (proposal.scanned % AT_ONCE === 0) await wait(PACE_MS);
    // The status may have changed during the pause or while the previous file was read.
    if (proposal.status !== 'preparing') return;
    const [version] = file.versions;
    // Text is read only after the scan has found the newest version clean. A file without a
    // version counts as unread too, and lands in `left` as `still_reading`.
    const isRead = version && scanStatus(company, version) === 'clean';
    const place = isRead ? suggestFolder(file, await textOf(version, file.name), folders) : null;
    if (place) {
      // Files with the same destination share a key, such as `folder-12` for an existing folder or
      // `new-Invoices` for one that would have to be created.
      const key = place.folder ? `folder-${place.folder.id}` : `new-${place.name}`;
      const group = proposal.groups.get(key) ?? { ...place, files: [] };
      group.files.push(file);
      proposal.groups.set(key, group);
    } else {
      proposal.left.push({ file, why: isRead ? 'no_clear_home' : 'still_reading' });
    }
    proposal.scanned += 1;
  }
  // A new folder for a single file would not help, so the file stays where it is.
  for (const [key, { folder, files: few }] of proposal.groups) {
    // Existing folders are kept even for one file. Deleting the current entry while looping over a
    // Map is allowed and skips no others.
    if (folder || few.length > 1) continue;
    proposal.groups.delete(key);
    proposal.left.push(...few.map((file) => ({ file, why: 'no_clear_home' })));
  }
  proposal.status = 'ready';
}

export function proposalPayload(company: Company, proposal: Proposal) {
  const { folder, groups, left, status } = proposal;
  // Null stands for the top folder of the drive, which has no parent.
  const parentId = folder.parent ? folder.id : null;
  // The client never changes a group that it already shows, so files that are added later would be missing there.
  const complete = status === 'ready' ? [...groups] : [];
  return {
    id: proposal.id,
    status,
    drive_id: folder.drive.id,
    parent_id: parentId,
    total: proposal.total,
    scanned: proposal.scanned,
    capped: proposal.total > MOST_FILES,
    uses_contents: true,
    expires_at: isoTime(proposal.createdAt + LIFETIME),
    groups: complete.map(([key, { folder: target, name, basis, files }]) => ({
      key,
      destination: {
        kind: target ? 'existing' : 'new',
        id: target?.id ?? null,
        name,
        parent_id: parentId,
        path: target ? pathOf(target) : '',
      },
      reason: basis === 'names' ? `Their names say “${name}”` : `They are about “${name}”`,
      basis,
      items: files.map((file) => ({
        id: file.id,
        name: file.name,
        access: accessChange(company, file, target ?? folder),
      })),
    })),
    left: left.map(({ file, why }) => ({ id: file.id, name: file.name, why })),
    failure: null,
  };
}

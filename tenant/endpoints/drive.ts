/*
 * Carries out the work on drives: browsing, searching, creating, renaming, moving, copying,
 * trashing and restoring, as well as previews, downloads and older versions. Handlers that change
 * the tree make their checks first and change it afterwards, so a refusal leaves it as it was.
 * Trashing just records a time on the item, which keeps its place below its parent. The first
 * entry of `versions` is treated as the current one. Lists of items are filtered and sorted in
 * full, then cut to a page by `list`.
 */
import { open } from 'node:fs/promises';
import { z } from 'zod';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { kindOf } from '../drive/contents/fileKinds';
import {
  checkDriveRole,
  findDrive,
  findFolder,
  hasDriveRole,
  isTrashed,
  readersIn,
  roleOn,
} from '../drive/driveAccess';
import { addressOf, pathOfBytes } from '../drive/driveBytes';
import { driveConfig } from '../drive/driveConfig';
import {
  addItem,
  addVersion,
  byName,
  checkName,
  checkNameIsFree,
  checkQuota,
  childrenOf,
  copyItem,
  filesBelow,
  freeName,
  moveItem,
  renameItem,
  restoreItem,
  touch,
} from '../drive/driveItems';
import { driveOf } from '../drive/driveOf';
import { drivePayload, itemPayload, pageOfDrive, versionPayload } from '../drive/drivePayloads';
import type { Drive, DriveItem } from '../drive/driveRecords';
import { driveId, driveRoute, folderId, type ItemCall, itemRoute, pages } from '../drive/driveRoute';
import { openVersion, scanStatus } from '../drive/scan';
import { searchDrive } from '../drive/searchDrive';
import { id, nonBlank, text } from '../http/fields';
import { refuse } from '../http/refuse';
import type { SignedInCall } from '../http/route';

/**
 * Counted in bytes, not characters. A file of exactly this size is shown whole and is not reported
 * as truncated.
 */
const LONGEST_PREVIEW = 262_144;
const ADDRESS_SECONDS = 3600;

const mode = z.enum(['names', 'contents']).optional();
const listing = { ...pages, mode };
type Listing = { page: number; per_page: number };

/**
 * Builds payloads after paging, so the work per request depends on the page size and not on the
 * length of `all`.
 */
function list({ company, me, query }: SignedInCall<Listing>, all: readonly DriveItem[]) {
  const { items, pagination } = pageOfDrive(all, query);
  return { items: items.map((item) => itemPayload(company, item, me)), pagination };
}

const itemResponse = ({ company, me }: SignedInCall, item: DriveItem) => ({ item: itemPayload(company, item, me) });

const ownDrive = (company: Company, me: Person): Drive =>
  [...driveOf(company).drives.values()].find(({ owner }) => owner === me) ??
  refuse(404, 'not_found', 'You have no drive of your own.');

/**
 * Returns the files and folders that others have shared with the user. If the user can also open the folder that
 * contains an item, the item is left out, because the user finds it there.
 */
const sharedWith = (company: Company, me: Person): DriveItem[] =>
  [...driveOf(company).items.values()]
    .filter((item) => item.grants.has(me) && item.drive.owner !== me && !isTrashed(item))
    .filter(({ parent }) => !parent || !roleOn(parent, me))
    .sort(byName);

/**
 * Ranks a file by the later of two times: when the user opened it, and when it was last changed,
 * if the user made that change. Opened at 500 and changed at 900 by someone else, it counts as
 * 500; changed by the user, as 900. Zero means neither happened, and the file is left out. The cut
 * to 200 comes before paging, so later pages end there.
 */
function latest(company: Company, me: Person): DriveItem[] {
  const timeOf = (item: DriveItem) => Math.max(item.openedAt.get(me) ?? 0, item.updatedBy === me ? item.updatedAt : 0);
  return [...driveOf(company).items.values()]
    .filter((item) => item.kind === 'file' && timeOf(item) > 0 && roleOn(item, me) && !isTrashed(item))
    .sort((one, other) => timeOf(other) - timeOf(one))
    .slice(0, 200);
}

/**
 * For the root, finds the topmost trashed items of the whole drive, latest first. It does not go
 * into a trashed folder, so a folder thrown away with ten files is one entry, and its files appear
 * when the client asks for that folder. For a folder below the root, it returns the children by
 * name.
 */
function inTrash(drive: Drive, folder: DriveItem): DriveItem[] {
  if (folder.parent) return [...folder.children].sort(byName);
  // A copy is needed because the loop empties this array with `pop`, which would otherwise remove
  // the children from the drive itself.
  const thrown = [...drive.root.children];
  const found: DriveItem[] = [];
  for (let item = thrown.pop(); item; item = thrown.pop()) {
    if (item.trashedAt !== null) found.push(item);
    else thrown.push(...item.children);
  }
  return found.sort((one, other) => (other.trashedAt ?? 0) - (one.trashedAt ?? 0));
}

function checkIsThere(item: DriveItem): void {
  if (isTrashed(item)) refuse(409, 'trashed', `“${item.name}” is in the trash.`);
}

const destination = z.strictObject({ destination_drive_id: driveId, destination_parent_id: folderId });

/**
 * Checks the target of a move or a copy: the user must be an editor there, and the target must not
 * lie in the item itself.
 */
function findDestination({ company, me, item, body }: ItemCall<unknown, z.output<typeof destination>>): DriveItem {
  const folder = findFolder(company, body.destination_drive_id, body.destination_parent_id, me);
  checkDriveRole(folder, me, 'editor');
  // Climbs from the target to the root. Putting folder A into A/B/C meets C, B and then A, and is
  // refused; a move like that would cut A off from the root and make a cycle of parents. The item
  // itself as the target is caught in the first step.
  for (let each: DriveItem | null = folder; each; each = each.parent) {
    if (each === item) refuse(422, 'inside_itself', 'A folder can’t lie in itself.');
  }
  return folder;
}

async function readStart(path: string): Promise<string> {
  const file = await open(path);
  try {
    // The buffer has the full preview size, and `bytesRead` tells how much of it was filled.
    // Without the cut in the next step, a short file would end in a long run of zero characters.
    const { buffer, bytesRead } = await file.read(Buffer.alloc(LONGEST_PREVIEW), 0, LONGEST_PREVIEW, 0);
    // If the preview ends in the middle of a character, `stream` drops this character.
    return new TextDecoder().decode(buffer.subarray(0, bytesRead), { stream: true });
  } finally {
    await file.close();
  }
}

export const drive = [
  driveRoute('GET /config', {}, driveConfig),

  driveRoute('GET /drives', { query: pages }, ({ company, me, query }) => {
    const drives = [...driveOf(company).drives.values()].filter(({ root }) => roleOn(root, me));
    const { items, pagination } = pageOfDrive(drives, query);
    return { drives: items.map((each) => drivePayload(each, me)), pagination };
  }),
  driveRoute('GET /my_drive', {}, ({ company, me }) => ({ drive: drivePayload(ownDrive(company, me), me) })),
  driveRoute('GET /drives/:drive', {}, ({ company, me, params }) => ({
    drive: drivePayload(findDrive(company, params.drive, me), me),
  })),

  driveRoute(
    'GET /drives/:drive/items',
    { query: { ...listing, parent_id: id.optional(), trashed: z.literal('1').optional() } },
    (call) => {
      const { company, me, params, query } = call;
      if (!query.trashed) return list(call, childrenOf(findFolder(company, params.drive, query.parent_id, me)));
      const { root } = findDrive(company, params.drive, me);
      // Takes the folder straight from the items of the company, so the next test must make sure
      // that it belongs to the requested drive. An unknown id gives undefined, which fails that
      // test as well.
      const folder = query.parent_id ? driveOf(company).items.get(query.parent_id) : root;
      if (folder?.drive.root !== root) return refuse(404, 'not_found', 'This folder is not available.');
      return list(
        call,
        inTrash(root.drive, folder).filter((item) => hasDriveRole(item, me, 'editor')),
      );
    },
  ),
  driveRoute('GET /shared', { query: listing }, (call) => list(call, sharedWith(call.company, call.me))),
  driveRoute('GET /recent', { query: listing }, (call) => list(call, latest(call.company, call.me))),
  driveRoute('GET /search', { query: { ...listing, q: text.default('') } }, async (call) => {
    const { company, me, query } = call;
    const found = await searchDrive(company, me, query.q, query.mode ?? 'names');
    return { ...list(call, found), mode: query.mode ?? 'names' };
  }),

  driveRoute(
    'POST /drives/:drive/items',
    { body: z.strictObject({ kind: z.literal('folder'), name: nonBlank, parent_id: folderId }) },
    (call) => {
      const { company, me, params, body } = call;
      const folder = findFolder(company, params.drive, body.parent_id, me);
      // Being able to find the folder is not enough to write into it, so the role is checked
      // separately, before the name.
      checkDriveRole(folder, me, 'editor');
      checkNameIsFree(folder, checkName(body.name));
      return itemResponse(call, addItem(company, folder, 'folder', body.name, me));
    },
  ),

  itemRoute('GET', 'viewer', {}, (call) => itemResponse(call, call.item)),
  itemRoute('PATCH', 'editor', { body: z.strictObject({ name: nonBlank }) }, (call) => {
    const { company, me, item, body } = call;
    checkIsThere(item);
    // An unchanged name skips the check, because the item itself already holds this name in its
    // folder. It also skips the renaming, so nothing is recorded as a change.
    if (body.name !== item.name) {
      checkNameIsFree(item.parent ?? item.drive.root, checkName(body.name));
      renameItem(company, item, body.name, me);
    }
    return itemResponse(call, item);
  }),
  itemRoute('DELETE', 'editor', {}, ({ company, item }) => {
    // Keeps the first time if the item is already in the trash, so a repeated request does not
    // change its position there.
    item.trashedAt ??= company.now();
    return {};
  }),
  itemRoute('POST /restore', 'editor', {}, (call) => {
    // An item that was not thrown away itself, for example one inside a trashed folder, is
    // returned unchanged.
    if (call.item.trashedAt !== null) restoreItem(call.item);
    return itemResponse(call, call.item);
  }),

  itemRoute('POST /move', 'editor', { body: destination }, (call) => {
    const { company, me, item } = call;
    checkIsThere(item);
    const folder = findDestination(call);
    if (folder.drive !== item.drive) refuse(422, 'other_drive', 'Copy this into another drive instead of moving it.');
    // Must be read before the move, because the difference from the readers after it shows who has
    // lost access.
    const readers = readersIn(company, item);
    // A move to the folder where the item already lies changes nothing, and its own name must not
    // count as taken.
    if (folder !== item.parent) {
      checkNameIsFree(folder, item.name);
      moveItem(item, folder);
      touch(company, item, me);
    }
    const left = readersIn(company, item);
    // The warning comes after the move and does not prevent it. Up to three people are listed by
    // name; four become "4 people".
    const lost = [...readers].filter((person) => !left.has(person)).map(({ name }) => name);
    const names = lost.length > 3 ? `${lost.length} people` : lost.join(', ');
    return {
      ...itemResponse(call, item),
      warnings: lost.length ? [`${names} can no longer open “${item.name}”.`] : [],
    };
  }),
  itemRoute('POST /copy', 'viewer', { body: destination }, (call) => {
    const { company, me, item } = call;
    checkIsThere(item);
    const folder = findDestination(call);
    const files = [...filesBelow(item)];
    for (const file of item.kind === 'file' ? files : []) openVersion(company, file);
    // Counts the current version of each file, because older ones do not enter the sum. Two files
    // with current versions of 300 and 200 bytes need 500, even if one also has an older version
    // of 900. The quota is that of the target drive, and a file without versions counts as 0.
    checkQuota(
      folder.drive,
      files.reduce((sum, { versions }) => sum + (versions[0]?.size ?? 0), 0),
    );
    // Where a move refuses a name that is taken, a copy goes in under the name that `freeName`
    // returns.
    const copy = copyItem(company, item, folder, freeName(folder, item.name), me);
    return { ...itemResponse(call, copy), warnings: [] };
  }),

  itemRoute('GET /preview', 'viewer', {}, async ({ company, me, item }) => {
    // Comes before the time of opening is set, so a refusal here does not put the file among the
    // user's recent files.
    const version = openVersion(company, item);
    const { shows, type } = kindOf(item.name);
    item.openedAt.set(me, company.now());
    // The answer has three forms: a web file gives just its type, text gives the start of its
    // contents, and other kinds give an address from which the client loads the bytes.
    if (shows === 'web') return { preview: { kind: shows, content_type: type } };
    if (shows !== 'text')
      return { preview: { kind: shows, url: addressOf(company, item, version), content_type: type } };
    const start = await readStart(await pathOfBytes(company, version, item.name));
    return { preview: { kind: shows, text: start, content_type: type, truncated: version.size > LONGEST_PREVIEW } };
  }),
  itemRoute('GET /download', 'viewer', {}, ({ company, me, item }) => {
    const version = openVersion(company, item);
    item.openedAt.set(me, company.now());
    const url = addressOf(company, item, version);
    return { url, expires_in: ADDRESS_SECONDS, version_id: version.id, byte_size: version.size };
  }),

  itemRoute('GET /versions', 'viewer', { query: { ...pages, per_page: pages.per_page.default(25) } }, (call) => {
    const { items, pagination } = pageOfDrive(call.item.versions, call.query);
    return { versions: items.map((version) => versionPayload(call.company, version)), pagination };
  }),
  itemRoute('POST /versions/:version/restore', 'editor', {}, (call) => {
    const { company, me, item, params } = call;
    checkIsThere(item);
    const version = item.versions.find((each) => each.id === Number(params.version));
    if (!version) return refuse(404, 'not_found', 'This version is no longer kept.');
    // This check must stay ahead of `addVersion`, because the new version takes over the scan
    // result of the old one.
    if (scanStatus(company, version) !== 'clean') refuse(409, 'scan_pending', 'This version can’t be opened.');
    checkQuota(item.drive, version.size);
    const { size, blob, contents, scan } = version;
    // Restoring adds a version on top and keeps the history. Going back to version 3 of 7 reuses
    // the blob of version 3 under the summary "Version 3 again", and `restored_to` is 3. The quota
    // check above still asks for the full size.
    addVersion(company, item, me, { size, blob, contents, summary: `Version ${version.number} again` }).scan = scan;
    return { ...itemResponse(call, item), restored_to: version.number };
  }),
];

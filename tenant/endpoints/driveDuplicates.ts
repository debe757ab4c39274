/*
 * Finds files with the same contents in two ways. A scan covers a folder and is kept for its
 * owner, who can dismiss groups or trash copies; trashing gives a receipt, through which it can be
 * undone. A lookup covers a single file: the first request starts a comparison in the background
 * and answers "pending", and requests after its end get the matches.
 */
import { z } from 'zod';
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import { findFolder, findItem } from '../drive/driveAccess';
import { digestOf } from '../drive/driveBytes';
import { filesBelow, pathOf } from '../drive/driveItems';
import type { DriveItem, DriveVersion } from '../drive/driveRecords';
import { driveId, driveRoute, folderId } from '../drive/driveRoute';
import {
  type DuplicateScan,
  dismissedBy,
  duplicateGroupKey,
  duplicateReceiptPayload,
  duplicateReceipts,
  scanPayload,
  scansOf,
  startScan,
  trashDuplicates,
  undoTrash,
} from '../drive/duplicates/scans';
import { findReceipt, latestReceipt } from '../drive/receipts';
import { id, nonBlank } from '../http/fields';
import { refuse } from '../http/refuse';
import type { SignedInCall } from '../http/route';

function findScan({ company, me, params }: SignedInCall): DuplicateScan {
  const scan = scansOf(company).get(Number(params.scan));
  return scan?.owner === me ? scan : refuse(404, 'not_found', 'This search is no longer kept.');
}

const receiptOf = ({ company, me, params }: SignedInCall) =>
  findReceipt(duplicateReceipts(company), params.receipt, me);

/**
 * Searches the whole drive of the file, comparing current versions. The size is compared first
 * because equal contents need equal sizes, so a digest is asked for just where the sizes agree:
 * for a file of 500 bytes, one of 501 is passed over. A file without versions has no size and is
 * passed over too.
 */
async function copiesOf(company: Company, file: DriveItem, version: DriveVersion): Promise<DriveItem[]> {
  const digest = await digestOf(company, version, file.name);
  const copies: DriveItem[] = [];
  for (const other of filesBelow(file.drive.root)) {
    const [theirs] = other.versions;
    if (other === file || theirs?.size !== version.size) continue;
    if ((await digestOf(company, theirs, other.name)) === digest) copies.push(other);
  }
  return copies;
}

/** True when the search for copies of a file has finished. Keyed by the file's version. */
const lookups = perCompany(() => new Map<DriveVersion, boolean>());

export const driveDuplicates = [
  driveRoute(
    'POST /duplicates/scans',
    { body: z.strictObject({ drive_id: driveId, parent_id: folderId }) },
    ({ company, me, body }) => ({
      scan: scanPayload(startScan(company, me, findFolder(company, body.drive_id, body.parent_id, me))),
    }),
  ),
  driveRoute('GET /duplicates/scans/:scan', {}, (call) => ({ scan: scanPayload(findScan(call)) })),
  driveRoute('DELETE /duplicates/scans/:scan', {}, (call) => {
    const scan = findScan(call);
    // Set before the scan leaves the map, so that code which still holds this object can see that
    // it was cancelled.
    scan.status = 'cancelled';
    scansOf(call.company).delete(scan.id);
    return {};
  }),
  driveRoute('POST /duplicates/scans/:scan/dismissals', { body: z.strictObject({ group_key: nonBlank }) }, (call) => {
    const scan = findScan(call);
    // The dismissal is recorded before the groups are filtered, because afterwards the group would
    // no longer be found in the scan. The key includes the user, so it applies to this person.
    for (const group of scan.groups.filter(({ key }) => key === call.body.group_key)) {
      dismissedBy(call.company).add(duplicateGroupKey(call.me, group));
    }
    scan.groups = scan.groups.filter(({ key }) => key !== call.body.group_key);
    return {};
  }),
  driveRoute(
    'POST /duplicates/scans/:scan/trash',
    {
      body: z.strictObject({
        request_id: nonBlank,
        items: z.array(z.strictObject({ id, group_key: nonBlank, confirm_shared: z.literal(true).optional() })),
      }),
    },
    (call) => {
      const receipt = trashDuplicates(call.company, findScan(call), call.body.request_id, call.body.items);
      return { receipt: duplicateReceiptPayload(receipt) };
    },
  ),
  driveRoute('GET /duplicates/receipts/latest', { query: { drive_id: driveId } }, ({ company, me, query }) => ({
    receipt: duplicateReceiptPayload(latestReceipt(company, duplicateReceipts(company), query.drive_id, me)),
  })),
  driveRoute('GET /duplicates/receipts/:receipt', {}, (call) => ({
    receipt: duplicateReceiptPayload(receiptOf(call)),
  })),
  driveRoute('POST /duplicates/receipts/:receipt/undo', {}, (call) => {
    undoTrash(call.company, receiptOf(call));
    // Looks the receipt up again after the undo, so the answer is built from what is stored by
    // then.
    return { receipt: duplicateReceiptPayload(receiptOf(call)) };
  }),
  driveRoute('DELETE /duplicates/receipts/:receipt', {}, (call) => {
    // Removes the record alone; this handler does not touch the files.
    duplicateReceipts(call.company).delete(receiptOf(call).id);
    return {};
  }),
  driveRoute(
    'POST /duplicates/lookup',
    { body: z.strictObject({ drive_id: driveId, item_id: id }) },
    async ({ company, me, body }) => {
      const file = findItem(company, body.item_id, me);
      const [version] = file.versions;
      if (!version) return { status: 'ready', matches: [] };
      // A failed comparison becomes an empty result. The lookup then still counts as finished, and
      // the client does not wait forever.
      const compare = () => copiesOf(company, file, version).catch(() => []);
      const known = lookups(company);
      // A missing entry means never started, and false means still running, which is why `has` is
      // asked and not `get`. Requests during the comparison therefore do not start a second one. A
      // new version of the file is a new key and starts afresh.
      if (!known.has(version)) {
        known.set(version, false);
        void compare().then(() => known.set(version, true));
      }
      if (!known.get(version)) return { status: 'pending', matches: [] };
      // A copy directly in the root gets null as `parent_id`, because the root itself has no
      // parent.
      const describe = (copy: DriveItem) => ({
        id: copy.id,
        name: copy.name,
        parent_id: copy.parent?.parent ? copy.parent.id : null,
        path: pathOf(copy),
      });
      // Compares again instead of keeping the first result, so the matches reflect the drive at
      // the time of this request.
      return { status: 'ready', matches: (await compare()).map(describe) };
    },
  ),
];

/*
 * Simulates the duplicates server in memory, with one set of groups and a few module variables as
 * its whole state. `start` and `scan` both answer through `scanNow`, which reveals one more group
 * per poll and leaves out whatever is in `dismissed` or `trashed`. `trash` adds IDs to `trashed`
 * and keeps a receipt, and the callback given to `fixtureReceipts` takes them out again. Scan and
 * receipt IDs passed in by the caller don't select anything, because there is a single current
 * scan.
 */
import { DAY_MS } from '../../../common/durations';
import type { Token } from '../../server/chatService/serviceAnswers';
import { driveOkSchema } from '../service/driveRequest';
import { fixtureAnswer, fixtureReceipts, inOneDay } from '../service/fixtureReceipts';
import {
  type DuplicateTrashItem,
  duplicateLookupSchema,
  duplicateReceiptSchema,
  duplicateScanSchema,
} from './duplicatesSchemas';

const FILES = 64;
const TRASH_KEPT_MS = 30 * DAY_MS;
/**
 * ID of a file that can't be moved to the trash, because the simulated server says that the file has changed since the
 * scan.
 */
const CHANGED_DRAFT = '9032';

/**
 * Builds a file with harmless defaults: in scope, not shared, no suggestion. Since `more` is typed
 * as a plain object, the compiler doesn't check the names or types of the overriding fields.
 */
const aFile = (id: string, name: string, more: object = {}) => ({
  id,
  name,
  parent_id: '901' as string | null,
  path: 'Projects/Harbour',
  byte_size: 48_200,
  created_at: '2026-03-02T09:15:00Z',
  updated_at: '2026-03-02T09:15:00Z',
  in_scope: true,
  shared_link_count: 0,
  share_count: 0,
  stored_bytes_shared: false,
  suggested: null as string | null,
  ...more,
});

const contracts = { parent_id: '902', path: 'Projects/Harbour/Contracts' };
const drafts = { parent_id: '903', path: 'Projects/Harbour/Drafts' };
const signed = { byte_size: 1_840_000 };

/**
 * The groups cover different cases: shared files that need a confirmation (9011, 9013, 9033), a
 * file outside the scanned folder (9013) and a file that is always refused (9032).
 */
const groups = [
  {
    key: 'identical-1',
    kind: 'identical',
    byte_size: signed.byte_size,
    files: [
      aFile('9011', 'Lease, signed.pdf', {
        ...contracts,
        ...signed,
        shared_link_count: 1,
        stored_bytes_shared: true,
        suggested: 'keep',
      }),
      aFile('9012', 'Lease, signed (1).pdf', { ...signed, stored_bytes_shared: true, suggested: 'trash' }),
      aFile('9013', 'Lease for everybody.pdf', {
        ...signed,
        parent_id: null,
        path: '',
        in_scope: false,
        share_count: 3,
      }),
    ],
  },
  {
    key: 'same-text-1',
    kind: 'same_text',
    files: [aFile('9021', 'Minutes of March.docx'), aFile('9022', 'Minutes of March.pdf', { byte_size: 96_700 })],
  },
  {
    key: 'similar-1',
    kind: 'similar',
    similarity: 0.91,
    files: [
      aFile('9031', 'Offer, first draft.docx', drafts),
      aFile(CHANGED_DRAFT, 'Offer, second draft.docx', { ...drafts, updated_at: '2026-03-05T14:00:00Z' }),
      aFile('9033', 'Offer, final.docx', { ...drafts, updated_at: '2026-03-09T08:30:00Z', share_count: 1 }),
    ],
  },
];
type FixtureFile = (typeof groups)[number]['files'][number] & { shared_link_count: number; share_count: number };

let revealCount = 0;
let scanNumber = 1;
let hasBeenReady = false;
let folder: { drive_id: string; parent_id: string | null } | null = null;
const dismissed = new Set<string>();
const trashed = new Set<string>();
const lookupCounts = new Map<string, number>();

/**
 * Resets only the progress of the scan. `dismissed` and `trashed` survive, so a later scan doesn't
 * bring back groups or files that the user has dealt with.
 */
function nextScan(): void {
  revealCount = 0;
  scanNumber += 1;
  hasBeenReady = false;
}

function scanNow() {
  // A group needs at least two remaining files. After 9021 is trashed, for example, `same-text-1`
  // has one file left and disappears from the scan.
  const visible = groups
    .filter(({ key }) => !dismissed.has(key))
    .map((group) => ({ ...group, files: group.files.filter(({ id }) => !trashed.has(id)) }))
    .filter(({ files }) => files.length > 1);
  // With all three groups visible, `start` shows one group with 40 of 64 files checked. The next
  // polls show two groups with 50 and three with 60. The third poll makes `revealCount` 3, so the
  // scan is ready with 64. While preparing, the count is capped at 60 and can't look complete.
  const isReady = revealCount >= visible.length;
  hasBeenReady ||= isReady;
  const shown = visible.slice(0, revealCount + 1);
  const extra = shown.flatMap(({ files }) => files).filter(({ suggested }) => suggested === 'trash');
  // Trashing a file whose stored bytes are shared frees nothing. The only suggested file, 9012, is
  // such a file, so it counts as extra but adds 0 reclaimable bytes.
  const freed = extra.filter(({ stored_bytes_shared }) => !stored_bytes_shared);
  return {
    id: `dup_fixture${scanNumber}`,
    ...folder,
    status: isReady ? 'ready' : 'preparing',
    uses_contents: true,
    files_total: FILES,
    files_checked: isReady ? FILES : Math.min(FILES - 4, 40 + 10 * revealCount),
    capped: false,
    expires_at: inOneDay(),
    summary: {
      groups: shown.length,
      extra_files: extra.length,
      reclaimable_bytes: freed.reduce((sum, { byte_size }) => sum + byte_size, 0),
    },
    groups: shown,
    failure: null,
  };
}

/**
 * Takes the files of the receipt out of `trashed`, so that the next scan lists them again. Every
 * file counts as restored, with none renamed or left behind.
 */
const receipts = fixtureReceipts('driveDuplicatesFixtureReceipt', duplicateReceiptSchema, (receipt) => {
  const files = receipt.trashed as Array<{ id: string }>;
  for (const { id } of files) trashed.delete(id);
  return { restored: files.length, renamed: [], left: [] };
});

/** Returns why a file can't be moved to the trash, with the same messages as the server. Null when it can. */
function refusalOf({ id, confirm_shared }: DuplicateTrashItem, file: FixtureFile | undefined) {
  if (!file) return { id, reason: 'already_trashed', message: 'This file is already in the Trash.' };
  // Comes before the check for shared files, so a confirmation doesn't help for this file.
  if (id === CHANGED_DRAFT) {
    return { id, reason: 'changed_since', message: 'This file changed after the scan, so it was left alone.' };
  }
  if (file.shared_link_count + file.share_count > 0 && !confirm_shared) {
    const message = 'This copy has a shared link. Confirm to move it to Trash.';
    return { id, reason: 'shared_not_confirmed', message };
  }
  return null;
}

const noCopyLeft = ({ id }: DuplicateTrashItem) => ({
  id,
  reason: 'would_empty_group',
  message: 'Moving these to Trash would leave no copy of this file.',
});

/**
 * Handles the items group by group and refuses them one by one, so a single receipt can contain
 * both moved and skipped files. Items whose `group_key` matches no group appear in neither list.
 */
function trashNow(scan_id: string, items: DuplicateTrashItem[]) {
  const gone: object[] = [];
  const skipped: object[] = [];
  for (const { key, kind, files } of groups) {
    const wanted = items.filter(({ group_key }) => group_key === key);
    const present = files.filter(({ id }) => !trashed.has(id));
    // Identical files must keep one copy. If 9012 is already trashed and both 9011 and 9013 are
    // requested, both are refused, even when sharing was confirmed. The other kinds of groups have
    // no such limit, because their files differ.
    const isEmptied = kind === 'identical' && present.every(({ id }) => wanted.some((item) => item.id === id));
    for (const item of wanted) {
      const file = present.find(({ id }) => id === item.id);
      const refusal = isEmptied ? noCopyLeft(item) : refusalOf(item, file);
      // `refusalOf` already answers for a missing file, so the second condition only narrows the
      // type for the lines below.
      if (refusal || !file) {
        skipped.push(refusal ?? {});
        continue;
      }
      trashed.add(file.id);
      const restorable_until = new Date(Date.now() + TRASH_KEPT_MS).toISOString();
      gone.push({ id: file.id, parent_id: file.parent_id, restorable_until });
    }
  }
  return receipts.keep({
    id: `dpr_fixture${scanNumber}`,
    scan_id,
    status: 'done',
    created_at: new Date().toISOString(),
    undo_until: inOneDay(),
    progress: { done: gone.length, total: gone.length + skipped.length },
    trashed: gone,
    skipped,
    undo: null,
  });
}

/** Imitates the server with built-in data: three groups that are found one after the other. */
export const duplicatesFixture = {
  start: (_token: Token, drive_id: string, parent_id: string | null) =>
    fixtureAnswer(
      duplicateScanSchema,
      () => {
        const isSame = folder?.drive_id === drive_id && folder.parent_id === parent_id;
        // Starting again in the same folder continues a scan that hasn't been ready yet. A ready
        // scan or another folder gives a new scan number and begins again with one group.
        if (!isSame || hasBeenReady) nextScan();
        folder = { drive_id, parent_id };
        return scanNow();
      },
      400,
    ),
  scan: (_token: Token, _scanId: string) =>
    fixtureAnswer(
      duplicateScanSchema,
      () => {
        revealCount += 1;
        return scanNow();
      },
      150,
    ),
  async cancel(_token: Token, _scanId: string) {
    nextScan();
    return { ok: true };
  },
  dismiss: (_token: Token, _scanId: string, groupKey: string) =>
    fixtureAnswer(
      driveOkSchema,
      () => {
        dismissed.add(groupKey);
        return { ok: true };
      },
      200,
    ),
  trash: (_token: Token, scanId: string, _requestId: string, items: DuplicateTrashItem[]) =>
    fixtureAnswer(duplicateReceiptSchema, () => trashNow(scanId, items), 500),
  receipt: (_token: Token, _receiptId: string) => receipts.receipt(),
  latest: (_token: Token, _driveId: string) => receipts.latest(),
  undo: (_token: Token, _receiptId: string) => receipts.undo(),
  forget: (_token: Token, _receiptId: string) => receipts.forget(),
  lookup: (_token: Token, _driveId: string, itemId: string) =>
    fixtureAnswer(
      duplicateLookupSchema,
      () => {
        // The first lookup of each file is pending, and later ones are ready, so callers have to
        // ask again. The match is the first file of the first group, whatever was looked up.
        const count = (lookupCounts.get(itemId) ?? 0) + 1;
        lookupCounts.set(itemId, count);
        return count === 1
          ? { status: 'pending', matches: [] }
          : { status: 'ready', matches: groups[0]?.files.slice(0, 1) };
      },
      200,
    ),
};

/*
 * Answers the tidy-up tool's requests from built-in data held in this module. `start` and
 * `proposal` share a counter that reveals the groups step by step, so polling sees a proposal grow
 * until it is ready. `apply` turns the chosen groups into a receipt and resets that counter, and
 * the object from `fixtureReceipts` handles the later receipt calls. The built-in files themselves
 * never change, so after an apply the same seven are proposed again.
 */
import { fixtureAnswer, fixtureReceipts, inOneDay } from '../service/fixtureReceipts';
import type { TidyService } from './driveTidyService';
import { tidyAccessRowSchema, tidyProposalSchema, tidyReceiptSchema } from './tidySchemas';

/**
 * Ties the launch group to `accessPreview`, which reports gained access only for this destination.
 */
const SHARED_FOLDER_ID = '412';
/** This file is always skipped, as if its new folder already had a file of the same name. */
const REFUSED_ID = '604';
/**
 * New folders are numbered upwards from here, apart from the IDs of the built-in folders and
 * files.
 */
const FIRST_NEW_FOLDER = 520;

const access = { gains: 0, loses: 0, capped: false };
const sharedAccess = { ...access, gains: 4 };

const groups = [
  {
    key: 'invoices',
    destination: { kind: 'existing', id: '411', name: 'Invoices 2026', parent_id: '410', path: 'Finance' },
    reason: 'Invoices and receipts from suppliers',
    basis: 'contents',
    items: [
      { id: '601', name: 'Scan 0412.pdf', access },
      { id: '602', name: 'Hosting March.pdf', access },
    ],
  },
  {
    key: 'offsite',
    destination: { kind: 'new', name: 'Team offsite', parent_id: null, path: '' },
    reason: 'Plans and pictures of the team offsite',
    basis: 'names',
    items: [
      { id: '603', name: 'Offsite agenda.docx', access },
      { id: REFUSED_ID, name: 'Offsite group photo.jpg', access },
    ],
  },
  {
    key: 'launch',
    destination: { kind: 'existing', id: SHARED_FOLDER_ID, name: 'Product launch', parent_id: null, path: '' },
    reason: 'Material for the launch',
    basis: 'contents',
    items: [{ id: '605', name: 'Press release draft.docx', access: sharedAccess }],
  },
];
/**
 * Files without a proposed group. They appear only once the proposal is ready, but count towards
 * `total` from the start: 5 + 2 = 7.
 */
const left = [
  { id: '606', name: 'Untitled.txt', why: 'no_clear_home' },
  { id: '607', name: 'Recording.mp4', why: 'still_reading' },
];
const total = groups.flatMap(({ items }) => items).length + left.length;

/* State of the imitated server. It lasts until the page is reloaded. */
let revealed = 0;
let proposalNumber = 1;
let folder: { driveId: string; parentId: string | null } = { driveId: '', parentId: null };

/**
 * The new number gives the next proposal a different ID, so it can't be confused with the one just
 * applied or cancelled.
 */
const startNewProposal = () => {
  revealed = 0;
  proposalNumber += 1;
};

/**
 * With three groups, `start` shows one, the first poll two and the second all three, still as
 * `preparing`. The third poll makes `revealed` 3, which gives `ready` and adds the files in
 * `left`.
 */
const proposal = () => {
  const isReady = revealed >= groups.length;
  return {
    id: `tdy_fixture${proposalNumber}`,
    status: isReady ? 'ready' : 'preparing',
    drive_id: folder.driveId,
    parent_id: folder.parentId,
    total,
    scanned: total,
    uses_contents: true,
    expires_at: inOneDay(),
    groups: groups.slice(0, revealed + 1),
    left: isReady ? left : [],
  };
};

const listIn = (receipt: Record<string, unknown>, name: string) => (receipt[name] ?? []) as Array<{ id: string }>;

/**
 * An undo here succeeds completely: each moved file counts as restored, and the folders that the
 * tidy-up created are removed.
 */
const receipts = fixtureReceipts('driveTidyFixtureReceipt', tidyReceiptSchema, (receipt) => ({
  restored: listIn(receipt, 'moved').length,
  left: [],
  folders_removed: listIn(receipt, 'folders_created').map(({ id }) => id),
  folders_kept: [],
}));

function applyGroups(proposalId: string, wanted: Parameters<TidyService['apply']>[3]) {
  const { parentId } = folder;
  const created: object[] = [];
  const moved: object[] = [];
  const skipped: object[] = [];
  for (const { destination, items } of wanted) {
    const moving = items.filter(({ id }) => id !== REFUSED_ID);
    const isNew = destination.kind === 'new';
    if (moving.length < items.length) {
      const place = isNew ? destination.name : 'that folder';
      const message = `A file with that name is already in ${place}.`;
      skipped.push({ id: REFUSED_ID, reason: 'name_taken', message });
    }
    // A new folder whose only file was refused is not created.
    if (moving.length === 0) continue;
    // `created` grows only after this line, so the first new folder gets 520 and the second 521.
    const target = isNew ? String(FIRST_NEW_FOLDER + created.length) : destination.id;
    if (isNew) created.push({ id: target, name: destination.name, parent_id: parentId });
    moved.push(...moving.map(({ id }) => ({ id, from_parent_id: parentId, to_parent_id: target })));
  }
  startNewProposal();
  return receipts.keep({
    id: 'tdr_fixture1',
    proposal_id: proposalId,
    status: 'done',
    created_at: new Date().toISOString(),
    undo_until: inOneDay(),
    progress: { done: moved.length, total: moved.length + skipped.length },
    folders_created: created,
    moved,
    skipped,
    undo: null,
  });
}

/** Imitates the server with built-in data: a folder with seven files. */
export const tidyFixture: TidyService = {
  start: (_token, driveId, parentId) =>
    fixtureAnswer(
      tidyProposalSchema,
      () => {
        // Reopening the same folder keeps the groups revealed so far. Another folder starts again
        // with one group.
        if (driveId !== folder.driveId || parentId !== folder.parentId) revealed = 0;
        folder = { driveId, parentId };
        return proposal();
      },
      400,
    ),
  proposal: () =>
    fixtureAnswer(
      tidyProposalSchema,
      () => {
        // Each poll advances the proposal by one step, so it becomes ready only if someone keeps
        // asking.
        revealed += 1;
        return proposal();
      },
      150,
    ),
  async cancel() {
    startNewProposal();
    return { ok: true };
  },
  accessPreview: (_token, _driveId, itemIds, destinationId) => {
    const counts = destinationId === SHARED_FOLDER_ID ? sharedAccess : access;
    return fixtureAnswer(tidyAccessRowSchema.array(), () => itemIds.map((id) => ({ item_id: id, ...counts })), 900);
  },
  apply: (_token, proposalId, _requestId, wanted) =>
    fixtureAnswer(tidyReceiptSchema, () => applyGroups(proposalId, wanted), 500),
  receipt: receipts.receipt,
  latest: receipts.latest,
  undo: receipts.undo,
  forget: receipts.forget,
};

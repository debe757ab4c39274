/*
 * Holds the state changes of the duplicates tool: the scan, the user's choices, the move to the
 * trash with its undo, and the copies found for uploads. A move goes from started, through
 * accepted if the server needs time, to finished or failed, and its receipt outlives the tool so
 * that an undo stays possible. Results of requests carry their account and pass through
 * `forCurrentAccount`. Reducers read large lists from `before(state)` and write to the draft, so
 * values read there don't reflect changes made earlier in the same action.
 */
import { original, type PayloadAction } from '@reduxjs/toolkit';
import { type DriveState, switchDriveView } from '../state/driveState';
import { type AccountScoped, forCurrentAccount } from '../state/forCurrentAccount';
import { canTickDuplicate, duplicateFileNames, duplicateKeptId } from './duplicatesReview';
import type { DuplicateReceipt, DuplicateScan } from './duplicatesSchemas';
import { type DuplicateScope, type DuplicatesState, initialDuplicates, type UploadCopy } from './duplicatesState';

/**
 * When the list is full, the oldest entry makes room for a new one.
 */
const MOST_UPLOADS = 50;

/** Returns the state before the current action. Searching thousands of files in Immer's draft would be slow. */
const before = (state: DriveState): DuplicatesState => (original(state) ?? state).duplicates;

/**
 * Clears the scan for duplicates and the user's ticks. The last move to the trash stays, so that the user can still
 * undo it.
 */
function startAfresh(state: DriveState): void {
  // `requestId` and `trashing` aren't carried over, so a move that is still running no longer
  // counts as started by the open tool. `undoing` is carried over, because an undo continues
  // without the tool.
  const { receipt, skippedNames, undoing, uploads } = state.duplicates;
  state.duplicates = { ...initialDuplicates(), receipt, skippedNames, undoing, uploads };
}

/** After each change of the selection, the next request needs a new ID. A running request keeps its ID for retries. */
function choiceChanged(duplicates: DuplicatesState): void {
  // Without an ID, `trashDuplicatesAsync` creates a new one even if the user ticks and unticks a
  // file and ends up with the same selection.
  if (!duplicates.trashing) duplicates.requestId = null;
}

function leaveTool(state: DriveState): void {
  // The tool can be closed while the user is looking at another view, which must then stay open.
  if (state.view === 'duplicates') switchDriveView(state, 'library');
}

/** Closes the list of skipped files. Then shows the duplicates, or the drive's files if there is no scan. */
function leaveResult(state: DriveState): void {
  if (state.duplicates.mode !== 'result') return;
  state.duplicates.mode = 'review';
  if (!state.duplicates.scan) leaveTool(state);
}

function forgetUploads(duplicates: DuplicatesState, fileIds: readonly string[]): void {
  const gone = new Set(fileIds);
  // An entry needs both files: it goes when either the uploaded file or its match is gone.
  duplicates.uploads = duplicates.uploads.filter(({ itemId, match }) => !gone.has(itemId) && !gone.has(match.id));
}

/** Hides the files that were moved to the trash, and stores why the others were skipped. */
function applyReceipt(duplicates: DuplicatesState, { trashed, skipped }: DuplicateReceipt, names: Names): void {
  const goneIds = trashed.map(({ id }) => id);
  duplicates.gone = [...new Set([...duplicates.gone, ...goneIds])];
  for (const id of goneIds) {
    delete duplicates.ticks[id];
    delete duplicates.skipped[id];
  }
  // Names belong to the latest receipt only and are replaced as a whole, whereas the reasons in
  // `skipped` add up over several moves of the same scan.
  duplicates.skippedNames = {};
  for (const { id, reason, message } of skipped) {
    duplicates.skipped[id] = { reason, message: message ?? null };
    // Stored as an explicit false, whereas the entry of a trashed file is deleted.
    duplicates.ticks[id] = false;
    const name = names[id];
    if (name !== undefined) duplicates.skippedNames[id] = name;
  }
  // The server has reported the result of the move to the trash, so the error of an earlier request is outdated.
  duplicates.trashError = null;
  forgetUploads(duplicates, goneIds);
}

type Names = Record<string, string>;

function restore(duplicates: DuplicatesState, restored: readonly string[]): void {
  const back = new Set(restored);
  // The ticks of these files were deleted when they were trashed, and they don't come back with
  // the files.
  duplicates.gone = duplicates.gone.filter((id) => !back.has(id));
}

/**
 * Leaves out `requestId` and `requestKey`, because a failed request needs them for a retry. The
 * `sending` array is one shared object, so a reducer must not push to it after assigning these
 * values.
 */
const endTrash = { trashing: false, sending: [], trashReceiptId: null } satisfies Partial<DuplicatesState>;

const isOfScan = ({ scan_id }: DuplicateReceipt, { scan }: DuplicatesState) => scan !== null && scan_id === scan.id;

export const duplicatesReducers = {
  duplicatesOpened(state: DriveState, { payload }: PayloadAction<DuplicateScope & { kept: boolean }>) {
    const { kept, ...scope } = payload;
    // Must come before the assignment below, since it replaces the whole `duplicates` object and
    // would clear the new scope.
    if (!kept) startAfresh(state);
    Object.assign(state.duplicates, { scope, starting: !kept, error: null, mode: 'review' });
    switchDriveView(state, 'duplicates');
  },
  duplicatesScanLoaded: forCurrentAccount<AccountScoped & { scan: DuplicateScan }>((state, { scan }) => {
    const { duplicates } = state;
    // Without a scope the tool has been closed, so a late response must not bring its scan back.
    if (!duplicates.scope) return;
    const known = before(state).scan;
    const isSame = known?.id === scan.id;
    if (known && !isSame) {
      const { ticks, keeps, skipped, dismissed, gone, sending } = initialDuplicates();
      Object.assign(duplicates, { ticks, keeps, skipped, dismissed, gone, sending });
      Object.assign(duplicates, { requestId: null, requestKey: null, trashError: null });
    }
    // Groups that are already shown don't change. Otherwise, the rows could move while the user is ticking files.
    const groups = isSame ? known.groups : [];
    const keys = new Set(groups.map(({ key }) => key));
    // Only groups with new keys are appended. If A and B are shown and the server sends C, A, B,
    // the result is A, B, C, with A and B as they were. Status and counts come from the new
    // response.
    duplicates.scan = { ...scan, groups: [...groups, ...scan.groups.filter(({ key }) => !keys.has(key))] };
    Object.assign(duplicates, { starting: false, error: null });
  }),
  duplicatesFailed: forCurrentAccount<AccountScoped & { message: string }>(({ duplicates }, { message }) => {
    if (duplicates.scope) Object.assign(duplicates, { starting: false, error: message });
  }),
  duplicatesTrashFailed: forCurrentAccount<AccountScoped & { message: string }>(({ duplicates }, { message }) => {
    // The request ID stays. If the user tries again with the same files, the server gets the same
    // ID, and a different selection gets a new one.
    Object.assign(duplicates, endTrash, { trashError: message });
  }),
  duplicatesClosed(state: DriveState) {
    startAfresh(state);
    leaveTool(state);
  },
  duplicateTicked(state: DriveState, { payload: { id, ticked } }: PayloadAction<{ id: string; ticked: boolean }>) {
    // Only ticking is checked. Unticking is possible for any file.
    if (ticked && !canTickDuplicate(before(state), id)) return;
    state.duplicates.ticks[id] = ticked;
    choiceChanged(state.duplicates);
  },
  duplicateKept(state: DriveState, { payload: { key, id } }: PayloadAction<{ key: string; id: string }>) {
    const { scan, sending, gone } = before(state);
    const group = scan?.groups.find((each) => each.key === key);
    // A file that is being sent or is already in the trash can't become the one to keep, nor can a
    // file from another group.
    if (!group?.files.some((file) => file.id === id) || sending.includes(id) || gone.includes(id)) return;
    const keptId = duplicateKeptId(before(state), group);
    if (keptId === null || keptId === id) return;
    const { duplicates } = state;
    duplicates.keeps[key] = id;
    delete duplicates.ticks[id];
    // The new file to keep must not stay ticked for the trash. The previous one loses its entry
    // too, so no old choice applies to either.
    delete duplicates.ticks[keptId];
    choiceChanged(duplicates);
  },
  duplicateDismissed({ duplicates }: DriveState, { payload: key }: PayloadAction<string>) {
    if (!duplicates.dismissed.includes(key)) duplicates.dismissed.push(key);
    choiceChanged(duplicates);
  },
  duplicateDismissFailed: forCurrentAccount<AccountScoped & { key: string }>(({ duplicates }, { key }) => {
    duplicates.dismissed = duplicates.dismissed.filter((each) => each !== key);
  }),
  duplicatesTrashStarted(
    { duplicates }: DriveState,
    { payload }: PayloadAction<{ requestId: string; requestKey: string; ids: string[] }>,
  ) {
    const { ids, ...request } = payload;
    // `sending` holds the IDs under way, which `duplicateKept` refuses until the move ends.
    Object.assign(duplicates, request, { trashing: true, sending: ids, trashReceiptId: null, trashError: null });
  },
  duplicatesTrashAccepted: forCurrentAccount<AccountScoped & { receipt: DuplicateReceipt }>(
    ({ duplicates }, { receipt }) => {
      Object.assign(duplicates, { receipt, skippedNames: {} });
      // `followDuplicatesReceiptAsync` compares this ID at the end to tell whether the move
      // belongs to the open tool. `trashing` stays true until then.
      if (duplicates.trashing) duplicates.trashReceiptId = receipt.id;
    },
  ),
  duplicatesReceiptLoaded: forCurrentAccount<AccountScoped & { receipt: DuplicateReceipt }>((state, { receipt }) => {
    const { duplicates } = state;
    const known = before(state);
    if (known.receipt?.id !== receipt.id) duplicates.skippedNames = {};
    duplicates.receipt = receipt;
    const hasEnded = receipt.status === 'done' || receipt.status === 'failed';
    const isNews = receipt.trashed.some(({ id }) => !known.gone.includes(id));
    // A running move is left to `duplicatesTrashFinished`. Otherwise, this covers a move whose
    // response was lost: its receipt, loaded later, hides the files. If all its trashed files are
    // already in `gone`, or it has none, nothing is applied again.
    if (known.trashing || !isOfScan(receipt, known) || !hasEnded || !isNews) return;
    applyReceipt(duplicates, receipt, duplicateFileNames(known));
  }),
  duplicatesTrashFinished: forCurrentAccount<AccountScoped & { receipt: DuplicateReceipt; mine: boolean }>(
    (state, { receipt, mine }) => {
      const { duplicates } = state;
      const known = before(state);
      duplicates.receipt = receipt;
      // The request is complete, so its ID must not be reused for the next move. If the move isn't
      // from the open tool, a newer request may be running, and its fields stay untouched.
      if (mine) Object.assign(duplicates, endTrash, { requestId: null, requestKey: null });
      if (mine || isOfScan(receipt, known)) applyReceipt(duplicates, receipt, duplicateFileNames(known));
    },
  ),
  duplicatesSkippedShown(state: DriveState) {
    if (!state.duplicates.receipt?.skipped.length) return;
    state.duplicates.mode = 'result';
    switchDriveView(state, 'duplicates');
  },
  duplicatesResultClosed(state: DriveState) {
    state.duplicates.mode = 'review';
    // Leaves the view even if a scan exists, unlike `leaveResult`, which returns to the
    // duplicates.
    leaveTool(state);
  },
  duplicatesUndoStarted({ duplicates }: DriveState) {
    duplicates.undoing = true;
  },
  duplicatesUndoFinished: forCurrentAccount<AccountScoped & { receipt: DuplicateReceipt | null; restored: string[] }>(
    (state, { receipt, restored }) => {
      const { duplicates } = state;
      Object.assign(duplicates, { undoing: false, receipt });
      restore(duplicates, restored);
      for (const id of restored) delete duplicates.skipped[id];
      if (!receipt) duplicates.skippedNames = {};
      // With no skipped files left to list, the result view would be empty, so it closes.
      if (!receipt?.skipped.length) leaveResult(state);
    },
  ),
  duplicatesUndoFailed: forCurrentAccount<AccountScoped>(({ duplicates }) => {
    // The receipt stays, so the undo can be tried again.
    duplicates.undoing = false;
  }),
  duplicatesReceiptCleared: forCurrentAccount<AccountScoped>((state) => {
    // Also ends a move or an undo that was being followed, since without the receipt nothing else
    // would reset these flags.
    Object.assign(state.duplicates, endTrash, { receipt: null, skippedNames: {}, undoing: false });
    leaveResult(state);
  }),
  uploadCopyFound: forCurrentAccount<AccountScoped & { copy: UploadCopy }>(({ duplicates }, { copy }) => {
    const others = duplicates.uploads.filter(({ itemId }) => itemId !== copy.itemId);
    // A repeated find for the same upload replaces its entry and moves it to the end, where it
    // counts as the newest.
    duplicates.uploads = [...others, copy].slice(-MOST_UPLOADS);
  }),
  uploadCopiesForgotten({ duplicates }: DriveState, { payload: fileIds }: PayloadAction<string[]>) {
    forgetUploads(duplicates, fileIds);
  },
  duplicatesRestored: forCurrentAccount<AccountScoped & { restored: string[] }>(({ duplicates }, { restored }) => {
    // For the undo of an earlier move. `receipt` and `undoing` belong to the latest move and stay
    // as they are.
    restore(duplicates, restored);
  }),
  uploadCopyDismissed({ duplicates }: DriveState, { payload: id }: PayloadAction<string>) {
    // Compares only the uploaded file, so other uploads that match this file keep their entries.
    duplicates.uploads = duplicates.uploads.filter(({ itemId }) => itemId !== id);
  },
};

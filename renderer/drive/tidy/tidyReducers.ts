import { original, type PayloadAction } from '@reduxjs/toolkit';
import { type DriveState, switchDriveView } from '../state/driveState';
import { type AccountScoped, forCurrentAccount } from '../state/forCurrentAccount';
import { STAYS_KEY, targetKeyOf, tidyDestinationKind, tidyFolderKey, tidyItemNames, usableGroups } from './tidyGroups';
import type { TidyAccessRow, TidyGroup, TidyProposal, TidyReceipt } from './tidySchemas';
import { initialTidy, type TidyFolder, type TidyState, type TidyTarget } from './tidyState';

interface AccessAsked {
  /** The access check is for a move to the group or folder with this key. */
  key: string;
  ids: string[];
}

/** Returns the original state, because searching thousands of files in the Immer draft would be slow. */
const before = (state: DriveState): TidyState => (original(state) ?? state).tidy;

/**
 * Clears the proposal and the user's changes. The result of the last tidy-up stays, so that the user can still undo it.
 */
function startAfresh(state: DriveState): void {
  const { receipt, skippedNames, undoing } = state.tidy;
  state.tidy = { ...initialTidy(), receipt, skippedNames, undoing };
}

function closeTidy(state: DriveState): void {
  startAfresh(state);
  if (state.view === 'tidy') switchDriveView(state, 'library');
}

/**
 * After the user has changed the proposal, the next request to move files needs a new ID. With the old ID, the server
 * would take it for a retry and ignore the change.
 */
function choiceChanged(tidy: TidyState): void {
  if (!tidy.applying) tidy.requestId = null;
}

function takeReceipt(tidy: TidyState, receipt: TidyReceipt): void {
  if (tidy.receipt?.id !== receipt.id) Object.assign(tidy, { skippedNames: {}, undoing: false });
  tidy.receipt = receipt;
}

function changeChecks(tidy: TidyState, { key, ids }: AccessAsked, change: (id: string) => object): void {
  for (const id of ids) {
    const check = tidy.access[id];
    if (check?.key === key) Object.assign(check, change(id));
  }
}

/**
 * Returns the destination of a file for which the user has chosen a folder. If the server has also proposed this
 * folder, the file joins its group in the list. If it is the file's current folder, the file isn't moved.
 */
function meantTarget(
  target: TidyTarget | null,
  groups: Map<string, TidyGroup>,
  tidiedId: string | null | undefined,
): TidyTarget | null {
  if (target?.kind !== 'folder') return target;
  const same = [...groups.values()].find(({ destination: { kind, id } }) => kind === 'existing' && id === target.id);
  if (same) return { kind: 'group', key: same.key };
  return target.id === tidiedId ? { kind: 'left' } : target;
}

const homeOf = (fileId: string, groups: Map<string, TidyGroup>): string =>
  [...groups.values()].find(({ items }) => items.some(({ id }) => id === fileId))?.key ?? STAYS_KEY;

export const tidyReducers = {
  tidyOpened(state: DriveState, { payload: folder }: PayloadAction<TidyFolder>) {
    const { mode, folder: shown } = state.tidy;
    const isShown = mode === 'review' && shown?.driveId === folder.driveId && shown.parentId === folder.parentId;
    if (!isShown) startAfresh(state);
    Object.assign(state.tidy, { folder, starting: true, error: null });
    switchDriveView(state, 'tidy');
  },
  tidyProposalLoaded: forCurrentAccount<AccountScoped & { proposal: TidyProposal }>((state, { proposal }) => {
    const { tidy } = state;
    if (!tidy.folder) return;
    const held = before(state).proposal;
    const isSame = held?.id === proposal.id;
    if (held && !isSame) Object.assign(tidy, { order: [], edits: {}, names: {}, access: {}, requestId: null });
    // Later responses only add groups. The groups that the user already sees must not change.
    const shown = isSame ? held.groups : [];
    const shownKeys = new Set(shown.map(({ key }) => key));
    const added = proposal.groups.filter(({ key }) => !shownKeys.has(key));
    tidy.proposal = { ...proposal, groups: [...shown, ...added] };
    const isExisting = ({ destination }: TidyGroup) => destination.kind === 'existing';
    const inOrder = [...added.filter(isExisting), ...added.filter((group) => !isExisting(group))];
    tidy.order = [...new Set([...tidy.order, ...inOrder.map(({ key }) => key)])];
    Object.assign(tidy, { starting: false, error: null });
  }),
  tidyFailed: forCurrentAccount<AccountScoped & { message: string }>(({ tidy }, { message }) => {
    if (tidy.folder) Object.assign(tidy, { starting: false, applying: false, error: message });
  }),
  tidyClosed: closeTidy,
  tidyTicked({ tidy }: DriveState, { payload: { id, ticked } }: PayloadAction<{ id: string; ticked: boolean }>) {
    tidy.edits[id] = { ...tidy.edits[id], ticked };
    choiceChanged(tidy);
  },
  tidyRenamed({ tidy }: DriveState, { payload: { key, name } }: PayloadAction<{ key: string; name: string }>) {
    tidy.names[key] = name;
    choiceChanged(tidy);
  },
  tidyRetargeted(state: DriveState, { payload }: PayloadAction<{ id: string; target: TidyTarget | null }>) {
    const { tidy } = state;
    const { proposal, folder } = before(state);
    const { id } = payload;
    const groups = usableGroups(proposal);
    const home = homeOf(id, groups);
    const target = meantTarget(payload.target, groups, folder?.parentId);
    const key = targetKeyOf(target ?? undefined, groups) ?? home;
    delete tidy.edits[id];
    delete tidy.access[id];
    if (target && key !== home) {
      tidy.edits[id] = { target };
      const group = groups.get(key);
      if (target.kind === 'folder' || (group && tidyDestinationKind(group) === 'existing')) {
        tidy.access[id] = { key, status: 'checking', gains: 0, loses: 0, capped: false };
      }
    }
    if (target?.kind === 'folder' && !tidy.order.includes(key)) tidy.order.push(tidyFolderKey(target.id));
    choiceChanged(tidy);
  },
  tidyAccessStarted({ tidy }: DriveState, { payload }: PayloadAction<AccessAsked>) {
    changeChecks(tidy, payload, () => ({ status: 'checking' }));
  },
  tidyAccessLoaded: forCurrentAccount<AccountScoped & AccessAsked & { rows: TidyAccessRow[] }>(
    ({ tidy }, { rows, ...asked }) => {
      const countsById = new Map(rows.map(({ item_id, ...counts }) => [item_id, counts]));
      const isAwaited = (id: string) => tidy.access[id]?.status === 'checking';
      changeChecks(tidy, { ...asked, ids: asked.ids.filter(isAwaited) }, (id) => {
        const counts = countsById.get(id);
        return counts ? { status: 'known', ...counts } : { status: 'failed' };
      });
    },
  ),
  tidyAccessFailed: forCurrentAccount<AccountScoped & AccessAsked>(({ tidy }, asked) => {
    const ids = asked.ids.filter((id) => tidy.access[id]?.status === 'checking');
    changeChecks(tidy, { ...asked, ids }, () => ({ status: 'failed' }));
  }),
  tidyApplyStarted({ tidy }: DriveState, { payload: requestId }: PayloadAction<string>) {
    Object.assign(tidy, { applying: true, requestId, error: null });
  },
  tidyReceiptLoaded: forCurrentAccount<AccountScoped & { receipt: TidyReceipt }>(({ tidy }, { receipt }) =>
    takeReceipt(tidy, receipt),
  ),
  tidyApplyFinished: forCurrentAccount<AccountScoped & { receipt: TidyReceipt }>((state, { receipt }) => {
    const { tidy } = state;
    takeReceipt(tidy, receipt);
    const { proposal } = before(state);
    // The user may already be moving the files of another folder. The result of this tidy-up must not interrupt that.
    const isOther = proposal && receipt.proposal_id && receipt.proposal_id !== proposal.id;
    if (!tidy.applying || isOther) return;
    Object.assign(tidy, { applying: false, requestId: null });
    const names = tidyItemNames({ proposal });
    tidy.skippedNames = Object.fromEntries(
      receipt.skipped.flatMap(({ id }) => (names[id] === undefined ? [] : [[id, names[id]]])),
    );
    if (receipt.skipped.length > 0 && proposal) tidy.mode = 'result';
    else closeTidy(state);
  }),
  tidySkippedShown(state: DriveState) {
    if (!state.tidy.receipt?.skipped.length) return;
    state.tidy.mode = 'result';
    switchDriveView(state, 'tidy');
  },
  tidyUndoStarted({ tidy }: DriveState) {
    tidy.undoing = true;
  },
  tidyUndoFinished: forCurrentAccount<AccountScoped & { receipt: TidyReceipt | null }>(({ tidy }, { receipt }) => {
    Object.assign(tidy, { undoing: false, receipt });
    if (!receipt) tidy.skippedNames = {};
  }),
  tidyUndoFailed: forCurrentAccount<AccountScoped>(({ tidy }) => {
    tidy.undoing = false;
  }),
  tidyReceiptCleared: forCurrentAccount<AccountScoped>(({ tidy }) => {
    Object.assign(tidy, { receipt: null, skippedNames: {}, undoing: false, applying: false });
  }),
};

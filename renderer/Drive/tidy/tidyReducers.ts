/*
 * Fixes the names and payload types of the tidy actions, while the state stays as it is. Each
 * entry calls `pending` for a reducer of its own, which returns undefined without touching the
 * draft, and Immer takes that as no change. Entries without a type argument get a void payload, so
 * their actions are dispatched without one.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import type { OfAccount } from '../state/bound';
import type { DriveState } from '../state/driveState';
import type { TidyAccessRow, TidyProposal, TidyReceipt } from './tidySchemas';
import type { TidyFolder, TidyTarget } from './tidyState';

/** Not built yet: changes nothing. */
const pending =
  <Payload = void>() =>
  (_state: DriveState, _action: PayloadAction<Payload>): void => {};

/**
 * The start of an access check, its result and its failure all carry this pair, so an answer names
 * the question it belongs to.
 */
interface AccessAsked {
  /** The review key that the files were checked for. */
  key: string;
  ids: string[];
}

export const tidyReducers = {
  tidyOpened: pending<TidyFolder>(),
  tidyProposalLoaded: pending<OfAccount & { proposal: TidyProposal }>(),
  tidyFailed: pending<OfAccount & { message: string }>(),
  tidyClosed: pending(),
  tidyTicked: pending<{ id: string; ticked: boolean }>(),
  tidyRenamed: pending<{ key: string; name: string }>(),
  tidyRetargeted: pending<{ id: string; target: TidyTarget | null }>(),
  tidyAccessStarted: pending<AccessAsked>(),
  tidyAccessLoaded: pending<OfAccount & AccessAsked & { rows: TidyAccessRow[] }>(),
  tidyAccessFailed: pending<OfAccount & AccessAsked>(),
  tidyApplyStarted: pending<string>(),
  tidyReceiptLoaded: pending<OfAccount & { receipt: TidyReceipt }>(),
  tidyApplyFinished: pending<OfAccount & { receipt: TidyReceipt }>(),
  tidySkippedShown: pending(),
  tidyUndoStarted: pending(),
  tidyUndoFinished: pending<OfAccount & { receipt: TidyReceipt | null }>(),
  tidyUndoFailed: pending<OfAccount>(),
  tidyReceiptCleared: pending<OfAccount>(),
};

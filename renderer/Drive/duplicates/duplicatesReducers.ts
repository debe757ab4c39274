/*
 * Maps action names to reducers that leave the Drive state as it is. `pending` creates each of
 * them and serves only to attach a payload type, so dispatching code can be type-checked against
 * the final shapes. Payloads marked `OfAccount` carry its fields besides their own.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import type { OfAccount } from '../state/bound';
import type { DriveState } from '../state/driveState';
import type { DuplicateReceipt, DuplicateScan } from './duplicatesSchemas';
import type { DuplicateScope, UploadCopy } from './duplicatesState';

/** Not built yet: changes nothing. */
const pending =
  <Payload = void>() =>
  (_state: DriveState, _action: PayloadAction<Payload>): void => {};

/**
 * Each reducer returns nothing and doesn't touch the state, which Redux Toolkit treats as no
 * change. Ticking with `{ id: 'a', ticked: true }`, for example, leaves the same state object.
 * Entries with a plain `pending()` have the payload type `void`, so their actions carry no data.
 */
export const duplicatesReducers = {
  duplicatesOpened: pending<DuplicateScope & { kept: boolean }>(),
  duplicatesScanLoaded: pending<OfAccount & { scan: DuplicateScan }>(),
  duplicatesFailed: pending<OfAccount & { message: string }>(),
  duplicatesTrashFailed: pending<OfAccount & { message: string }>(),
  duplicatesClosed: pending(),
  duplicateTicked: pending<{ id: string; ticked: boolean }>(),
  duplicateKept: pending<{ key: string; id: string }>(),
  duplicateDismissed: pending<string>(),
  duplicateDismissFailed: pending<OfAccount & { key: string }>(),
  duplicatesTrashStarted: pending<{ requestId: string; requestKey: string; ids: string[] }>(),
  duplicatesTrashAccepted: pending<OfAccount & { receipt: DuplicateReceipt }>(),
  duplicatesReceiptLoaded: pending<OfAccount & { receipt: DuplicateReceipt }>(),
  duplicatesTrashFinished: pending<OfAccount & { receipt: DuplicateReceipt; mine: boolean }>(),
  duplicatesSkippedShown: pending(),
  duplicatesResultClosed: pending(),
  duplicatesUndoStarted: pending(),
  duplicatesUndoFinished: pending<OfAccount & { receipt: DuplicateReceipt | null; restored: string[] }>(),
  duplicatesUndoFailed: pending<OfAccount>(),
  duplicatesReceiptCleared: pending<OfAccount>(),
  uploadCopyFound: pending<OfAccount & { copy: UploadCopy }>(),
  uploadCopiesForgotten: pending<string[]>(),
  duplicatesRestored: pending<OfAccount & { restored: string[] }>(),
  uploadCopyDismissed: pending<string>(),
};

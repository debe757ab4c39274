/*
 * Writes reports about pickers, zips and transfers into the drive's state, matching single rows by
 * id. Reducers for remote transfers and zips go through `bound` with a payload that names its
 * account; the other two take the plain action. They change the state in place, which Redux
 * Toolkit's Immer allows inside a slice.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import type { RemoteTransfer } from '../../chat/remoteTransfer';
import type { DriveZip } from '../../zips/driveZip';
import { bound, type OfAccount } from '../bound';
import type { DrivePicker, DriveState } from '../driveState';

/** What moves between the drive, the chats and this computer. */
export const transferReducers = {
  pickerChanged(state: DriveState, { payload: picker }: PayloadAction<DrivePicker | null>) {
    // A message about an earlier action goes when the picker opens or closes.
    Object.assign(state, { picker, actionError: null });
  },
  remoteTransferChanged: bound<OfAccount & { row: RemoteTransfer }>((state, { row }) => {
    const index = state.remoteTransfers.findIndex(({ id }) => id === row.id);
    if (index >= 0) state.remoteTransfers[index] = row;
    else state.remoteTransfers.push(row);
  }),
  /** The host's latest report. */
  nativeChanged(state: DriveState, { payload }: PayloadAction<Pick<DriveState, 'transfers' | 'copies'>>) {
    // Both lists are replaced whole, so a row that the report leaves out is gone.
    state.transfers = payload.transfers;
    state.copies = payload.copies;
  },
  zipChanged: bound<OfAccount & { zip: DriveZip }>((state, { zip }) => {
    // A known zip keeps its place; a new one goes to the front, whereas new remote transfers go to
    // the end.
    const index = state.zips.findIndex(({ id }) => id === zip.id);
    if (index >= 0) state.zips[index] = zip;
    else state.zips.unshift(zip);
  }),
  zipPatched: bound<OfAccount & { id: string; patch: Partial<DriveZip> }>((state, { id, patch }) => {
    const zip = state.zips.find((row) => row.id === id);
    // A patch that comes after its zip was removed is dropped, and doesn't bring the zip back.
    if (zip) Object.assign(zip, patch);
  }),
  zipRemoved: bound<OfAccount & { id: string }>((state, { id }) => {
    state.zips = state.zips.filter((row) => row.id !== id);
  }),
  zipRefused: bound<OfAccount & { message: string }>((state, { message }) => {
    state.actionError = message;
  }),
};

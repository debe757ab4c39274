import type { PayloadAction } from '@reduxjs/toolkit';
import type { RemoteTransfer } from '../../chat/remoteTransfer';
import type { DriveZip } from '../../zips/driveZip';
import type { DrivePicker, DriveState } from '../driveState';
import { type AccountScoped, forCurrentAccount } from '../forCurrentAccount';

/**
 * True when `row` copies the same chat attachment as a failed copy in the list, and therefore replaces it. A failed
 * copy with a token stays, because the user can still retry it.
 */
const isTriedAgain = ({ status, source }: RemoteTransfer, row: RemoteTransfer): boolean =>
  status === 'failed' &&
  !source.token &&
  source.messageId === row.source.messageId &&
  source.attachmentId === row.source.attachmentId;

export const transferReducers = {
  pickerChanged(state: DriveState, { payload: picker }: PayloadAction<DrivePicker | null>) {
    Object.assign(state, { picker, actionError: null });
  },
  remoteTransferChanged: forCurrentAccount<AccountScoped & { row: RemoteTransfer }>((state, { row }) => {
    const { remoteTransfers: rows } = state;
    const own = rows.findIndex(({ id }) => id === row.id);
    const index = own >= 0 ? own : rows.findIndex((each) => isTriedAgain(each, row));
    if (index >= 0) rows[index] = row;
    else rows.push(row);
  }),
  /** Applies the latest report from the host about uploads and working copies. */
  nativeChanged(state: DriveState, { payload }: PayloadAction<Pick<DriveState, 'transfers' | 'copies'>>) {
    state.transfers = payload.transfers;
    state.copies = payload.copies;
  },
  zipChanged: forCurrentAccount<AccountScoped & { zip: DriveZip }>((state, { zip }) => {
    const index = state.zips.findIndex(({ id }) => id === zip.id);
    if (index >= 0) state.zips[index] = zip;
    else state.zips.unshift(zip);
  }),
  zipPatched: forCurrentAccount<AccountScoped & { id: string; patch: Partial<DriveZip> }>((state, { id, patch }) => {
    const zip = state.zips.find((row) => row.id === id);
    if (zip) Object.assign(zip, patch);
  }),
  zipRemoved: forCurrentAccount<AccountScoped & { id: string }>((state, { id }) => {
    state.zips = state.zips.filter((row) => row.id !== id);
  }),
  zipRefused: forCurrentAccount<AccountScoped & { message: string }>((state, { message }) => {
    Object.assign(state, { actionError: message, failedRequest: null });
  }),
};

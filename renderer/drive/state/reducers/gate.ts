import type { PayloadAction } from '@reduxjs/toolkit';
import { clearRequestError, type Drive, type DriveConfig, type DriveState, initialDriveState } from '../driveState';
import { type AccountScoped, forCurrentAccount } from '../forCurrentAccount';

/** Adds a drive at the end of the list. If the list already contains it, the old entry is removed. */
function putDrive(state: DriveState, drive: Drive): void {
  state.drives = [...state.drives.filter(({ id }) => id !== drive.id), drive];
}

/** Reducers for the account, its access to the drive, and the list of drives. */
export const gateReducers = {
  bootStarted(state: DriveState, { payload: account }: PayloadAction<string>) {
    if (account !== state.account) Object.assign(state, initialDriveState(), { account });
    state.gate = 'loading';
  },
  configLoaded: forCurrentAccount<AccountScoped & { config: DriveConfig }>((state, { config }) => {
    state.config = config;
    state.gate = config.enabled ? 'ready' : 'denied';
  }),
  gateFailed: forCurrentAccount<AccountScoped & { message: string; denied: boolean }>((state, { message, denied }) => {
    state.gate = denied ? 'denied' : 'failed';
    state.error = message;
  }),
  drivesLoaded: forCurrentAccount<AccountScoped & { drives: Drive[]; page: number; pages: number }>(
    (state, { drives, page, pages }) => {
      const notIn = (others: Drive[]) => {
        const ids = new Set(others.map(({ id }) => id));
        return ({ id }: Drive) => !ids.has(id);
      };
      if (page === 1) {
        // The first page of drives may lack the user's own drive and the current one. Both stay in the list, because
        // the user's roles in them are still needed.
        const used = state.drives.filter(({ id }) => id === state.myDriveId || id === state.location.driveId);
        state.drives = [...drives, ...used.filter(notIn(drives))];
      } else {
        state.drives = [...state.drives, ...drives.filter(notIn(state.drives))];
      }
      state.drivesPage = page;
      state.drivesPages = pages;
      clearRequestError(state, 'drives');
    },
  ),
  myDriveLoaded: forCurrentAccount<AccountScoped & { drive: Drive }>((state, { drive }) => {
    putDrive(state, drive);
    state.myDriveId = drive.id;
    clearRequestError(state, 'myDrive');
  }),
  destinationLoaded: (state: DriveState, { payload: drive }: PayloadAction<Drive>) => putDrive(state, drive),
};

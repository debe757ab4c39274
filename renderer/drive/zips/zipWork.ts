import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { DriveZipDownload } from '../../server/apiSchemas/drive';
import { beginDriveWork } from '../state/beginDriveWork';
import { driveActions } from '../state/driveSlice';
import type { DriveZip } from './driveZip';
import { forgetZip } from './pendingZips';
import { toZipRow } from './zipRow';

export const TAG = '[Drive/zip]';

/** A zip as a thunk works on it, which may wait long: each look and change is for the account that had the drive then. */
export function zipWork(zipId: string, dispatch: AppDispatch, getState: () => RootState) {
  const { account, isCurrent } = beginDriveWork(getState);
  /** Undefined once the person has removed it. */
  const row = () => (isCurrent() ? getState().drive.zips.find(({ id }) => id === zipId) : undefined);
  return {
    row,
    is: (status: DriveZip['status']): boolean => row()?.status === status,
    /** A long preparation outlasts the token that it began with. */
    token: () => getState().auth.sessionId,
    change: (patch: Partial<DriveZip>) => void dispatch(driveActions.zipPatched({ account, id: zipId, patch })),
    /** Shows the server's word on it. */
    take: (download: DriveZipDownload) =>
      void dispatch(driveActions.zipChanged({ account, zip: toZipRow(download, row()) })),
    remove: () => void dispatch(driveActions.zipRemoved({ account, id: zipId })),
    /** The next start won't look for it. */
    forget: () => forgetZip(account, zipId),
  };
}

export type ZipWork = ReturnType<typeof zipWork>;

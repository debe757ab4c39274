import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { DriveZipDownload } from '../../server/apiSchemas/drive';
import { beginDriveWork } from '../state/beginDriveWork';
import { driveActions } from '../state/driveSlice';
import type { DriveZip } from './driveZip';
import { forgetZip } from './pendingZips';
import { toZipRow } from './zipRow';

export const TAG = '[Drive/zip]';

/** Reads and changes the row of one zip. After a sign-out, `row` returns undefined, and late results are ignored. */
export function zipWork(zipId: string, dispatch: AppDispatch, getState: () => RootState) {
  const { account, isCurrent } = beginDriveWork(getState);
  /** Returns the row of the zip. Undefined after the user has removed the zip or signed out. */
  const row = () => (isCurrent() ? getState().drive.zips.find(({ id }) => id === zipId) : undefined);
  return {
    row,
    is: (status: DriveZip['status']): boolean => row()?.status === status,
    /**
     * Returns the current token. It must be read for each request, because it may be renewed while the server creates a
     * large zip.
     */
    token: () => getState().auth.sessionId,
    change: (patch: Partial<DriveZip>) => void dispatch(driveActions.zipPatched({ account, id: zipId, patch })),
    /** Updates the zip's row with the latest data from the server. */
    take: (download: DriveZipDownload) =>
      void dispatch(driveActions.zipChanged({ account, zip: toZipRow(download, row()) })),
    remove: () => void dispatch(driveActions.zipRemoved({ account, id: zipId })),
    /** Removes the zip from the stored list. Otherwise, the app would continue with this zip after a restart. */
    forget: () => forgetZip(account, zipId),
  };
}

export type ZipWork = ReturnType<typeof zipWork>;

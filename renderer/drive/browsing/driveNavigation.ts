import type { AppThunk } from '../../foundation/store/store';
import { toDriveApiError } from '../service/driveRequest';
import { getMyDrive, listDrives } from '../service/driveService';
import { beginDriveWork } from '../state/beginDriveWork';
import { driveActions } from '../state/driveSlice';
import type {
  Drive,
  DriveCollection,
  DriveCrumb,
  DriveItem,
  DriveRequestKind,
  DriveSearchMode,
  DriveState,
} from '../state/driveState';
import { driveText } from '../text/driveText';
import { loadDriveLocationAsync } from './loadDriveLocationAsync';
import { beginNavigation } from './navigationTurn';

const SHORTEST_QUERY = 2;

export const driveName = ({ display_name, name }: Drive): string => display_name || name;

/** Like `driveName`, but calls the user's own drive "My Drive", whatever name the server sends. */
export const driveLabel = (drive: Drive, myDriveId: string | null): string =>
  drive.id === myDriveId ? driveText('my_drive') : driveName(drive);

/** Returns the breadcrumbs to a folder, as far as its parents are known. */
function crumbsTo({ location, crumbs }: DriveState, driveId: string, folder: DriveItem, name: string): DriveCrumb[] {
  const crumb = { id: folder.id, name, role: folder.role };
  if (driveId !== location.driveId) return [crumb];
  const known = crumbs.findIndex(({ id }) => id === folder.id);
  if (known >= 0) return crumbs.slice(0, known + 1);
  // Keeps the breadcrumbs up to the folder's parent. None are kept if the parent isn't among them, for example after a
  // search.
  const parentId = folder.parent_id === undefined ? location.parentId : folder.parent_id;
  const parent = crumbs.findIndex(({ id }) => id === parentId);
  return [...crumbs.slice(0, parent + 1), crumb];
}

/** Opens a folder. `folder` is null for the root of the drive. */
export const openFolderAsync =
  (driveId: string, folder: DriveItem | null, name: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    beginNavigation();
    const { drive } = getState();
    // The user's own drive is always called "My Drive", whatever name the server sends.
    const rootName = driveId === drive.myDriveId ? driveText('my_drive') : name;
    const crumbs = folder ? crumbsTo(drive, driveId, folder, name) : [{ id: null, name: rootName }];
    const location = { kind: 'folder', driveId, parentId: folder?.id ?? null, query: '', mode: 'names' } as const;
    dispatch(driveActions.navigate({ location, crumbs, folder }));
    await dispatch(loadDriveLocationAsync());
  };

/**
 * Returns the action that stores the error of a failed request. It also stores which request to retry, unless the
 * server has refused it.
 */
function notRead(reading: DriveRequestKind, failure: unknown) {
  const { message, isRefusal } = toDriveApiError(failure);
  return driveActions.requestFailed({ reading: isRefusal ? null : reading, message });
}

/** Loads the user's own drive. After an error, returns null, and the panel shows the error. */
export const loadMyDriveAsync = (): AppThunk<Promise<Drive | null>> => async (dispatch, getState) => {
  const { token, account, isCurrent } = beginDriveWork(getState);
  try {
    const drive = await getMyDrive(token);
    if (!isCurrent()) return null;
    dispatch(driveActions.myDriveLoaded({ account, drive }));
    return drive;
  } catch (failure) {
    if (isCurrent()) dispatch(notRead('myDrive', failure));
    return null;
  }
};

export const openMyDriveAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const hasStayed = beginNavigation();
  const { drives, myDriveId, locationDenied } = getState().drive;
  // If the server has denied access to the open folder, the loaded drive may be outdated, so it is requested again.
  const known = locationDenied ? undefined : drives.find(({ id }) => id === myDriveId);
  const drive = known ?? (await dispatch(loadMyDriveAsync()));
  if (drive && hasStayed()) await dispatch(openFolderAsync(drive.id, null, driveName(drive)));
};

export const loadDrivesAsync =
  (page = 1): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (getState().drive.gate !== 'ready') return;
    const { token, account, isCurrent } = beginDriveWork(getState);
    try {
      const { drives, pagination } = await listDrives(token, page);
      if (isCurrent()) dispatch(driveActions.drivesLoaded({ account, drives, page, pages: pagination.total_pages }));
    } catch (failure) {
      if (isCurrent()) dispatch(notRead('drives', failure));
    }
  };

/** Opens a list that is not a folder, for example the trash. Without `driveId`, uses the user's own drive. */
export const openDriveCollectionAsync =
  (kind: DriveCollection, driveId?: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    beginNavigation();
    const ofDrive = driveId ?? getState().drive.myDriveId ?? '';
    const location = { kind, driveId: ofDrive, parentId: null, query: '', mode: 'names' } as const;
    dispatch(driveActions.navigate({ location, crumbs: [] }));
    await dispatch(loadDriveLocationAsync());
  };

export const searchDriveAsync =
  (text: string, mode: DriveSearchMode = 'names'): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const query = text.trim();
    if (query.length < SHORTEST_QUERY) return;
    beginNavigation();
    const { location, crumbs, currentFolder: folder } = getState().drive;
    dispatch(driveActions.navigate({ location: { ...location, kind: 'search', query, mode }, crumbs, folder }));
    await dispatch(loadDriveLocationAsync());
  };

export const moveDriveHistoryAsync =
  (direction: 'back' | 'forward'): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { past, future } = getState().drive;
    if ((direction === 'back' ? past : future).length === 0) return;
    beginNavigation();
    dispatch(driveActions.historyMoved(direction));
    await dispatch(loadDriveLocationAsync());
  };

/** Returns to the folder or list in which the search was started. */
export const clearDriveSearchAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  if (!getState().drive.searchOrigin) return;
  beginNavigation();
  dispatch(driveActions.searchCleared());
  await dispatch(loadDriveLocationAsync());
};

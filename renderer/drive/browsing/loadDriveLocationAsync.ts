import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { readCachedDrivePage, removeCachedDrivePage, writeCachedDrivePage } from '../config/driveMetadataCache';
import { toDriveApiError } from '../service/driveRequest';
import { listDriveItems } from '../service/driveService';
import { beginDriveWork } from '../state/beginDriveWork';
import { latestItems } from '../state/driveItems';
import { canListLocation } from '../state/driveRules';
import { driveActions } from '../state/driveSlice';
import { type DriveItemPage, driveLocationKey } from '../state/driveState';
import { newRequestId } from './newRequestId';

const TAG = '[Drive/cache]';
const READ_AT_ONCE = 3;

/** Logs an error of the cache instead of throwing it, because a folder can be loaded without the cache. */
const orWarn = (work: Promise<void>, warning: string): Promise<void> => work.catch(() => log.warn(TAG, warning));

/** Loads pages 2 to `count` of a listing, three at a time. Null if the user opens something else meanwhile. */
async function readFurtherPages(
  count: number,
  read: (page: number) => Promise<DriveItemPage>,
  isAwaited: () => boolean,
): Promise<DriveItemPage[] | null> {
  const pages: DriveItemPage[] = [];
  while (pages.length < count - 1) {
    if (!isAwaited()) return null;
    const next = pages.length + 2;
    const batch = Array.from({ length: Math.min(READ_AT_ONCE, count - next + 1) }, (_, index) => read(next + index));
    pages.push(...(await Promise.all(batch)));
  }
  return pages;
}

/**
 * Loads the current folder, search or list. Shows the cached files until the server responds. Loading page 1 also
 * reloads all further pages that were shown. `beforeShown` is called just before the server's listing is shown.
 */
export const loadDriveLocationAsync =
  (page = 1, beforeShown = () => {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { gate, location, pages } = getState().drive;
    if (gate !== 'ready' || !canListLocation(location)) return;
    const { token, account, isCurrent } = beginDriveWork(getState);
    const requestId = newRequestId();
    const key = driveLocationKey(location);
    const shown = pages[key];
    const isAwaited = () => isCurrent() && getState().drive.requestId === requestId;
    const read = (number: number) => listDriveItems(token, location, number);

    const showKept = async () => {
      const kept = await readCachedDrivePage(account, key);
      // If the server was faster than the cache, the server's listing is newer and must stay.
      if (!kept || !isAwaited() || getState().drive.pages[key]) return;
      dispatch(driveActions.pageLoaded({ account, requestId, key, page: kept, cached: true }));
    };

    dispatch(driveActions.listStarted(requestId));
    const keptShown = page === 1 && !shown ? orWarn(showKept(), 'Metadata cache unavailable') : null;
    try {
      const first = await read(page);
      const count = page === 1 ? Math.min(shown?.pagination.page ?? 1, first.pagination.total_pages) : 1;
      const others = await readFurtherPages(count, read, isAwaited);
      if (!others || !isAwaited()) return;
      const last = others.at(-1);
      const whole = last ? { ...last, items: latestItems([first, ...others].flatMap(({ items }) => items)) } : first;
      beforeShown();
      dispatch(driveActions.pageLoaded({ account, requestId, key, page: whole, replace: page === 1 }));
      if (page === 1) await orWarn(writeCachedDrivePage(account, key, first), 'Metadata cache write failed');
      // If files were deleted since the earlier pages were loaded, the remaining files have moved up. Some of them are
      // then on none of the loaded pages.
      else if (first.pagination.total_count < (shown?.pagination.total_count ?? 0))
        await dispatch(loadDriveLocationAsync());
    } catch (failure) {
      const { message, isRefusal } = toDriveApiError(failure);
      // Waits for the cache. Otherwise, cached files could appear after `listFailed`, although access was denied.
      await keptShown;
      if (isRefusal) await orWarn(removeCachedDrivePage(account, key), 'Could not remove a cached listing');
      dispatch(driveActions.listFailed({ requestId, message, denied: isRefusal }));
    }
  };

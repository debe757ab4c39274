/*
 * Fetches the server's version of a file for the conflict dialog. The hook finds the working copy
 * through the drive state, requests its item, and returns either the item or an error text. Both
 * are null while the request runs and when there is no conflict to ask about.
 */
import { useEffect, useState } from 'react';
import { useDispatch } from 'react-redux';
import type { AppDispatch } from '../../foundation/store/store';
import { fetchDriveItem } from '../browsing/driveDetails';
import { toDriveApiError } from '../service/driveRequest';
import type { DriveItem, DriveState } from '../state/driveState';
import { driveText } from '../text/driveText';

interface Latest {
  latestVersion: DriveItem | null;
  latestError: string | null;
}

/**
 * Always the same object, so setting it again when nothing is loaded causes no needless update.
 */
const nothing: Latest = { latestVersion: null, latestError: null };

/** Loads the latest version of a file while the user is asked about a conflict with their working copy. */
export function useLatestVersion({ account, dialog, selected, copies }: DriveState): Latest {
  const dispatch = useDispatch<AppDispatch>();
  const [latest, setLatest] = useState(nothing);
  const copy = dialog === 'uploadVersion' ? copies.find(({ id }) => id === selected[0]) : undefined;
  // Without a conflict, all three are undefined and the effect below stops before the request.
  const { id, driveId, itemId } = copy?.status === 'conflict' ? copy : {};

  // biome-ignore lint/correctness/useExhaustiveDependencies: another working copy or account needs another request
  useEffect(() => {
    // Clears the earlier result first, so the version of one file is never offered for another
    // while the new request runs.
    setLatest(nothing);
    if (!driveId || !itemId) return undefined;
    let isWanted = true;
    const show = (found: Partial<Latest>) => isWanted && setLatest({ ...nothing, ...found });
    dispatch(fetchDriveItem(driveId, itemId)).then(
      (latestVersion) => show({ latestVersion }),
      (failure) => show({ latestError: toDriveApiError(failure).message || driveText('latest_unreadable') }),
    );
    // A late answer for an earlier copy or account is dropped, because its own `isWanted` is false
    // by then.
    return () => {
      isWanted = false;
    };
  }, [dispatch, account, id, driveId, itemId]);
  return latest;
}

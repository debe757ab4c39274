import { useEffect, useEffectEvent } from 'react';
import { useDispatch } from 'react-redux';
import { MINUTE_MS } from '../../../common/durations';
import { useInterval } from '../../foundation/controls/useInterval';
import { useIsReachable } from '../../foundation/session/useIsReachable';
import type { AppDispatch } from '../../foundation/store/store';
import { loadDriveLocationAsync } from '../browsing/loadDriveLocationAsync';
import { refreshDriveConfigAsync } from '../config/loadDriveConfig';
import { loadLatestDuplicatesReceiptAsync } from '../duplicates/duplicatesReceipts';
import { isDriveDuplicatesAvailable } from '../duplicates/isDriveDuplicatesAvailable';
import { isSameItem } from '../state/driveItems';
import { areDrivesLoaded, canListLocation, isBeingScanned } from '../state/driveRules';
import { selectDrivePage } from '../state/driveSelectors';
import type { DriveItem, DriveState } from '../state/driveState';
import { isDriveTidyAvailable } from '../tidy/isDriveTidyAvailable';
import { loadLatestTidyReceiptAsync } from '../tidy/tidyReceipts';
import { openInitialFolderAsync } from './openInitialFolderAsync';
import { updateScannedItemAsync, updateScannedRowsAsync } from './useDriveDetails';

/** Milliseconds between two checks whether the malware scan of a shown file has finished. */
const SCAN_CHECK_MS = 5000;

/** True when the file is so new that its malware scan will probably finish soon. */
const isNewAndScanned = (item: DriveItem): boolean =>
  isBeingScanned(item) && Date.now() - Date.parse(item.updated_at ?? '') < 10 * MINUTE_MS;

/** Loads the data for the panel as soon as the drive is available. Repeats failed requests after an outage. */
export function useDriveLoads(drive: DriveState, online: boolean): void {
  const { gate, account, location, config, myDriveId, error, failedRequest, navigationRevision } = drive;
  const dispatch = useDispatch<AppDispatch>();
  const isReachable = useIsReachable();
  const isReady = gate === 'ready';
  // Even if a link has already opened a folder, the list of drives must still be loaded.
  const isUnread = isReady && !(canListLocation(location) && areDrivesLoaded(drive));
  const triedAt = failedRequest && navigationRevision;

  // biome-ignore lint/correctness/useExhaustiveDependencies: retries for another account, after an outage, or when the user opens something else
  useEffect(() => {
    if (isUnread) void dispatch(openInitialFolderAsync());
  }, [dispatch, isUnread, account, isReachable, triedAt]);

  const readFailed = useEffectEvent(() => {
    const hasFailed = error || failedRequest === 'items';
    if (isReady && isReachable && canListLocation(location) && hasFailed) void dispatch(loadDriveLocationAsync());
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: retries after an outage
  useEffect(() => readFailed(), [isReachable]);

  useEffect(() => {
    if (isReady) void dispatch(refreshDriveConfigAsync());
  }, [dispatch, isReady]);

  const { detail, detailVisible, previewOpen } = drive;
  // The server doesn't report when a scan has finished.
  const isScanAwaited = online && detail !== null && (detailVisible || previewOpen) && isBeingScanned(detail);
  useInterval(isScanAwaited, SCAN_CHECK_MS, () => void dispatch(updateScannedItemAsync()));
  // Otherwise, the menu of a file that was just uploaded would never offer a preview or a download. The shown file is left
  // out, because only `updateScannedItemAsync` also loads its preview.
  const isAwaited = (item: DriveItem) => isNewAndScanned(item) && !(isScanAwaited && isSameItem(item, detail));
  const scanned = online ? (selectDrivePage(drive)?.items.filter(isAwaited) ?? []) : [];
  // Checks the age again, because the panel may not have been rendered since. Otherwise, the requests would never end.
  const checkRows = () => void dispatch(updateScannedRowsAsync(scanned.filter(isNewAndScanned)));
  useInterval(scanned.length > 0, SCAN_CHECK_MS, checkRows);

  const canShowReceipts = isReady && myDriveId !== null && online;
  const hasTidy = canShowReceipts && isDriveTidyAvailable(config);
  const hasDuplicates = canShowReceipts && isDriveDuplicatesAvailable(config);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each account has its own last tidy-up
  useEffect(() => {
    if (hasTidy) void dispatch(loadLatestTidyReceiptAsync());
  }, [dispatch, hasTidy, account]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each account has its own last removal of duplicates
  useEffect(() => {
    if (hasDuplicates) void dispatch(loadLatestDuplicatesReceiptAsync());
  }, [dispatch, hasDuplicates, account]);
}

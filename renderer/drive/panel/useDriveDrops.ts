import { useEffect, useMemo, useRef, useState } from 'react';
import { useDispatch } from 'react-redux';
import type { TransferRow, UploadTarget } from '../../../common/driveHostRecords';
import { platform } from '../../foundation/platform/platform';
import type { AppDispatch } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { showToast } from '../../foundation/utils/showToast';
import { READING_MS, runInBackground } from '../files/driveItemCommands';
import { driveNative } from '../native/driveNative';
import { fileNamesText } from '../text/fileNamesText';
import type { PendingDrop } from './drivePanelModel';

/** Returns a key by which a dropped file is matched with its upload, because the two have different IDs. */
const keyOf = ({ driveId, parentId, name, size }: TransferRow) => JSON.stringify([driveId, parentId, name, size]);

/** Returns the dropped files whose uploads the host has not reported yet. */
export function pendingDropsOf(drops: PendingDrop[], transfers: TransferRow[]): PendingDrop[] {
  if (drops.length === 0) return drops;
  // The uploads that are newer than a drop, keyed by `previousIds`. Files that were dropped together share this array.
  const arrivedSince = new Map<string[], Set<string>>();
  const arrived = ({ previousIds }: PendingDrop) => {
    let keys = arrivedSince.get(previousIds);
    if (!keys) {
      const before = new Set(previousIds);
      keys = new Set(transfers.filter(({ id }) => !before.has(id)).map(keyOf));
      arrivedSince.set(previousIds, keys);
    }
    return keys;
  };
  return drops.filter((drop) => !arrived(drop).has(keyOf(drop)));
}

/** Uploads dropped files, and shows them at once, even before the host reports their uploads. */
export function useDriveDrops(account: string, transfers: TransferRow[]) {
  const dispatch = useDispatch<AppDispatch>();
  const [drops, setDrops] = useState<PendingDrop[]>([]);
  const latestTransfers = useRef(transfers);
  latestTransfers.current = transfers;
  // biome-ignore lint/correctness/useExhaustiveDependencies: clears the dropped files when the account changes
  useEffect(() => setDrops([]), [account]);

  async function upload(files: File[], { driveId, parentId }: UploadTarget): Promise<void> {
    const localPaths = platform.webUtils.getPathsForFiles(files);
    const found = files
      .map((file, position) => ({ file, position, path: localPaths[position] ?? '' }))
      .filter(({ path }) => path);
    // Files without a path on this computer can't be uploaded, for example an image that was dragged out of a web page.
    const names = fileNamesText(files.filter((_file, position) => !localPaths[position]));
    if (names) showToast(translateFormat('drive_drop_elsewhere', { names }), 'error', { autoClose: READING_MS });
    if (found.length === 0) return;
    const batch = `drop-${Date.now()}-${Math.random()}`;
    const previousIds = latestTransfers.current.map(({ id }) => id);
    const rows = found.map(
      ({ file: { name, size }, position }): PendingDrop => ({
        id: `${batch}-${position}`,
        name,
        relativePath: name,
        size,
        loaded: 0,
        status: 'queued',
        error: null,
        driveId,
        parentId,
        previousIds,
      }),
    );
    setDrops((known) => [...known, ...rows]);
    const paths = found.map(({ path }) => path);
    await dispatch(runInBackground(() => driveNative.drop({ driveId, parentId }, paths)));
    setDrops((known) => known.filter((row) => row.previousIds !== previousIds));
  }

  const pendingDrops = useMemo(() => pendingDropsOf(drops, transfers), [drops, transfers]);
  return { pendingDrops, uploadDropped: upload };
}

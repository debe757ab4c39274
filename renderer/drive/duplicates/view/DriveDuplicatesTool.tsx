/*
 * Connects the duplicates view to the Redux store. It reads the duplicates state, the drive
 * configuration and the connection state, derives the review from them, and bundles permissions
 * and commands into one access object for the whole tree. User actions travel back as dispatched
 * actions, except previewing, which goes to the callback from the parent.
 */
import { useMemo, useRef } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../../foundation/store/store';
import { selectIsOnline } from '../../../navigation/selectIsOnline';
import { skippedFiles } from '../../cards/skippedFiles';
import { driveJobWorkingStatus } from '../../jobs/receiptRules';
import { driveActions } from '../../state/driveSlice';
import {
  closeDriveDuplicatesAsync,
  dismissDuplicateGroupAsync,
  openDriveDuplicatesAsync,
  trashDuplicatesAsync,
} from '../duplicatesActions';
import { undoDuplicatesAsync } from '../duplicatesReceipts';
import { buildDuplicatesReview, canUndoDuplicates, duplicateFileNames } from '../duplicatesReview';
import { DriveDuplicatesView } from './DriveDuplicatesView';
import type { DuplicatesAccess, DuplicatesCommands } from './duplicatesAccess';

type Preview = DuplicatesCommands['onPreview'];

function useDuplicatesCommands(onPreview: Preview): DuplicatesCommands {
  const dispatch = useDispatch<AppDispatch>();
  // The ref always holds the latest callback, so the commands can stay the same object even if the
  // parent passes a new function on each render. Adding onPreview to the memo dependencies instead
  // would change the access object and redraw every group.
  const preview = useRef(onPreview);
  preview.current = onPreview;
  return useMemo(
    () => ({
      onTick: (id, ticked) => void dispatch(driveActions.duplicateTicked({ id, ticked })),
      onKeep: (key, id) => void dispatch(driveActions.duplicateKept({ key, id })),
      onDismiss: (key) => void dispatch(dismissDuplicateGroupAsync(key)),
      onPreview: (id, name) => preview.current(id, name),
      onMove: () => void dispatch(trashDuplicatesAsync()),
      onClose: () => void dispatch(closeDriveDuplicatesAsync()),
      onScanAgain: () => void dispatch(openDriveDuplicatesAsync(true)),
      onDone: () => void dispatch(driveActions.duplicatesResultClosed()),
      onUndo: () => void dispatch(undoDuplicatesAsync()),
    }),
    [dispatch],
  );
}

/** Finds identical and similar files in a folder, and moves the ticked ones to the trash. */
export function DriveDuplicatesTool({ onPreview }: { onPreview: Preview }) {
  const duplicates = useSelector(({ drive }: RootState) => drive.duplicates);
  const config = useSelector(({ drive }: RootState) => drive.config);
  const pages = useSelector(({ drive }: RootState) => drive.pages);
  const online = useSelector(selectIsOnline);
  const commands = useDuplicatesCommands(onPreview);
  const { mode, starting, scan, error, trashError, trashing, undoing, receipt, skippedNames } = duplicates;
  // Rebuilt only when the duplicates state changes, so connection or configuration changes reuse
  // the same review.
  const review = useMemo(() => buildDuplicatesReview(duplicates), [duplicates]);
  // Strict comparison means that nothing can be trashed or dismissed until the configuration has
  // loaded.
  const canTrash = config?.capabilities.destructive === true;
  const canDismiss = config?.capabilities.write === true;
  // The groups compare this object by identity, so it may change only when one of its values does.
  const access = useMemo<DuplicatesAccess>(
    () => ({ canTrash, canDismiss, trashing, online, commands }),
    [canTrash, canDismiss, trashing, online, commands],
  );
  // Names are needed only for the list of skipped files. Where both sources know an id, the name
  // in skippedNames wins because it is spread last.
  const names = mode === 'result' ? { ...duplicateFileNames(duplicates), ...skippedNames } : {};
  // Values from the scan win over fallbacks: before a scan exists the counts are 0, and
  // usesContents comes from the settings. A stored error wins over the message of a failed scan.
  // Progress is passed only while files are being trashed and the receipt has a working status;
  // otherwise it is null.
  return (
    <DriveDuplicatesView
      mode={mode}
      starting={starting && !scan}
      status={scan?.status ?? null}
      checked={scan?.files_checked ?? 0}
      total={scan?.files_total ?? 0}
      capped={scan?.capped ?? false}
      usesContents={scan?.uses_contents ?? config?.settings.duplicates_uses_contents === true}
      error={error ?? (scan?.status === 'failed' ? (scan.failure?.message ?? null) : null)}
      trashError={trashError}
      review={review}
      undoing={undoing}
      progress={(trashing && driveJobWorkingStatus(receipt?.status) && receipt?.progress) || null}
      retentionDays={config?.settings.trash_retention_days ?? null}
      skipped={mode === 'result' ? skippedFiles(receipt, names, pages) : []}
      canUndo={canUndoDuplicates(receipt)}
      access={access}
    />
  );
}

/*
 * Reads the tidy-up state from the store, derives what the view needs, and turns the user's
 * actions into dispatched actions. Data flows one way: a command changes the store, the selectors
 * deliver the new state, and the review is built again from it. The memoized values matter because
 * the view can hold thousands of rows that compare their props.
 */
import { useMemo, useRef } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../../foundation/store/store';
import { selectIsOnline } from '../../../navigation/selectIsOnline';
import { skippedFiles } from '../../cards/skippedFiles';
import { selectTidyFolderNames } from '../../state/driveSelectors';
import { driveActions } from '../../state/driveSlice';
import { applyDriveTidyAsync, closeDriveTidyAsync, retargetTidyItemAsync, retryTidyAccessAsync } from '../tidyActions';
import { tidyItemNames } from '../tidyGroups';
import { undoDriveTidyAsync } from '../tidyReceipts';
import { buildTidyReview, canUndoTidy } from '../tidyReview';
import { DriveTidyView, type TidyCommands } from './DriveTidyView';

function useTidyCommands(onPreview: TidyCommands['onPreview']): TidyCommands {
  const dispatch = useDispatch<AppDispatch>();
  // The panel passes a new `onPreview` function whenever it is rendered. If `commands` contained this function
  // directly, thousands of rows would be rendered again.
  const preview = useRef(onPreview);
  // Updated during each render, so a click calls the latest function although `commands` was
  // created earlier.
  preview.current = onPreview;
  // Depends on `dispatch` alone, so the same object lasts as long as the store stays the same. A
  // command that needs another changing value should read it through a ref as well, or else each
  // change would render all rows.
  return useMemo(
    () => ({
      onTick: (id, ticked) => void dispatch(driveActions.tidyTicked({ id, ticked })),
      onRename: (key, name) => void dispatch(driveActions.tidyRenamed({ key, name })),
      onSend: (fileId, target) => void dispatch(retargetTidyItemAsync(fileId, target)),
      onRetryAccess: (fileId) => void dispatch(retryTidyAccessAsync(fileId)),
      onMove: () => void dispatch(applyDriveTidyAsync()),
      onClose: () => void dispatch(closeDriveTidyAsync()),
      onUndo: () => void dispatch(undoDriveTidyAsync()),
      onPreview: (fileId, name) => preview.current(fileId, name),
    }),
    [dispatch],
  );
}

/** Connects `DriveTidyView` to the store. */
export function DriveTidyTool({ onPreview }: { onPreview: TidyCommands['onPreview'] }) {
  const tidy = useSelector(({ drive }: RootState) => drive.tidy);
  // `shallowEqual` keeps the previous object while the names are the same, which spares building
  // the review again.
  const folderNames = useSelector(({ drive }: RootState) => selectTidyFolderNames(drive), shallowEqual);
  const pages = useSelector(({ drive }: RootState) => drive.pages);
  const drives = useSelector(({ drive }: RootState) => drive.drives);
  const myDriveId = useSelector(({ drive }: RootState) => drive.myDriveId);
  const online = useSelector(selectIsOnline);
  const review = useMemo(() => buildTidyReview(tidy, folderNames), [tidy, folderNames]);
  // Skipped files exist only in the "result" mode. The names in `skippedNames` are spread last, so
  // they win over the names from the proposal for the same id.
  const skipped = useMemo(() => {
    if (tidy.mode !== 'result') return [];
    return skippedFiles(tidy.receipt, { ...tidyItemNames(tidy), ...tidy.skippedNames }, pages);
  }, [tidy, pages]);
  // The list is empty as long as no drive matches `myDriveId`.
  const ownDrives = useMemo(() => drives.filter(({ id }) => id === myDriveId), [drives, myDriveId]);
  const commands = useTidyCommands(onPreview);
  // An error of the tidy-up itself comes before the server's failure message, which is used only
  // for the status "failed". If both are absent, `error` is null and the view chooses a text by
  // status. `starting` counts only until a proposal exists.
  const { proposal, error } = tidy;
  return (
    <DriveTidyView
      mode={tidy.mode}
      starting={tidy.starting && !proposal}
      status={proposal?.status ?? null}
      fileCount={tidy.folder?.fileCount ?? null}
      scanned={proposal?.scanned ?? 0}
      total={proposal?.total ?? 0}
      capped={proposal?.capped ?? false}
      error={error ?? (proposal?.status === 'failed' ? (proposal.failure?.message ?? null) : null)}
      review={review}
      applying={tidy.applying}
      undoing={tidy.undoing}
      skipped={skipped}
      canUndo={canUndoTidy(tidy.receipt)}
      online={online}
      drives={ownDrives}
      myDriveId={myDriveId}
      commands={commands}
    />
  );
}

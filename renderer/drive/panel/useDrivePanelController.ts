/*
 * Builds the single model object from which the drive panel renders and through which it acts. The
 * drive state and the access rights are read from the store, and small hooks derive the rest from
 * them: row actions, notices with an undo, drop targets and preview steps. Most changes go out as
 * dispatched actions and return as new store state, while the busy row and the action counter live
 * in the component. Item actions and preview steps use functions of `useDriveDetails`, so that
 * hook has to run before them.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { platform } from '../../foundation/platform/platform';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { forgetDuplicatesReceiptAsync, undoDuplicatesAsync } from '../duplicates/duplicatesReceipts';
import { isDriveDuplicatesAvailable } from '../duplicates/isDriveDuplicatesAvailable';
import { isSameItem } from '../state/driveItems';
import { canEditRole } from '../state/driveRules';
import { selectDrivePage, selectFolderRole } from '../state/driveSelectors';
import { driveActions } from '../state/driveSlice';
import type { DriveItem, DriveState } from '../state/driveState';
import { driveText } from '../text/driveText';
import { isDriveTidyAvailable } from '../tidy/isDriveTidyAvailable';
import { forgetTidyReceiptAsync, undoDriveTidyAsync } from '../tidy/tidyReceipts';
import { driveActionAccess } from './driveItemActions';
import { duplicatesNoticeOf, tidyNoticeOf } from './driveNotices';
import { drivePanelCommands } from './drivePanelCommands';
import type { DrivePanelModel } from './drivePanelModel';
import { previewFilesOf } from './previewFilesOf';
import { runRowAction } from './runRowAction';
import { menuButtonOf, useDriveDetails } from './useDriveDetails';
import { useDriveDrops } from './useDriveDrops';
import { useDriveLayout } from './useDriveLayout';
import { useDriveLoads } from './useDriveLoads';
import { useLatestVersion } from './useLatestVersion';

/**
 * One shared array, so that `previewFiles` keeps its identity between renders while no preview is
 * open.
 */
const noFiles: DriveItem[] = [];
const noCopies: DrivePanelModel['uploadCopies'] = [];

/**
 * True when nothing has changed except the scroll position or the focused item. The panel then doesn't need to render
 * again.
 */
const isSameButForPosition = (one: DriveState, other: DriveState): boolean =>
  one === other ||
  (Object.keys(one) as Array<keyof DriveState>).every(
    (key) => key === 'scrollTop' || key === 'focusedId' || one[key] === other[key],
  );

/**
 * Runs actions from the menu of a row or from the details pane. A new action cancels an earlier one that is still
 * waiting for the server.
 */
function useItemActions(account: string, details: ReturnType<typeof useDriveDetails>) {
  const dispatch = useDispatch<AppDispatch>();
  const [rowActionBusy, setRowActionBusy] = useState<string | null>(null);
  // The number of the newest action. It is a ref because raising it must not cause a render, and
  // because a waiting action must read the current value, not the one from its own render.
  const generation = useRef(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: cancels the actions of the previous account
  useEffect(() => {
    // The mark belongs to a row of the previous account, whose action can no longer clear it after
    // the counter was raised.
    setRowActionBusy(null);
    return () => {
      // Also runs when the panel is removed, so an action that is still waiting then finds itself
      // unwanted.
      generation.current += 1;
    };
  }, [account]);

  const act: DrivePanelModel['act'] = async (item, action, fromRow = false) => {
    // Details and preview return before the counter is raised, so looking at a file doesn't cancel
    // an action that is still waiting.
    if (action === 'details') return details.select(item, true);
    if (action === 'preview') return fromRow ? details.openPreview(item, false) : details.preview();
    generation.current += 1;
    const own = generation.current;
    // For example, a first action gets number 1 and a second one number 2. When the first
    // finishes, 2 !== 1, so it leaves the busy mark to the second.
    const isWanted = () => generation.current === own;
    if (fromRow) {
      setRowActionBusy(item.id);
      details.rememberOpener(menuButtonOf(item));
    }
    await dispatch(runRowAction(item, action, fromRow, isWanted));
    // An action from the details pane sets no mark of its own, but clears the one left by a row
    // action that it has cancelled.
    if (isWanted()) setRowActionBusy(null);
  };
  return { act, rowActionBusy };
}

/**
 * Offers the notices about the last tidy-up and the last removal of duplicates only inside the
 * user's own drive. The `Offered` flags are returned separately, because a notice can be null even
 * where the feature is offered.
 */
function useReceiptNotices(state: DriveState, online: boolean) {
  const dispatch = useDispatch<AppDispatch>();
  const { config, location, myDriveId } = state;
  // With `myDriveId` "1", a folder in drive "1" counts and a shared folder in drive "9" doesn't.
  // While `myDriveId` is null, no folder counts.
  const isOwnFolder = location.kind === 'folder' && myDriveId !== null && location.driveId === myDriveId;
  const tidyOffered = isOwnFolder && isDriveTidyAvailable(config);
  const duplicatesOffered = isOwnFolder && isDriveDuplicatesAvailable(config);
  const tidyNotice = tidyOffered
    ? tidyNoticeOf(state, {
        online,
        onUndo: () => void dispatch(undoDriveTidyAsync()),
        onShowSkipped: () => void dispatch(driveActions.tidySkippedShown()),
        onDismiss: () => void dispatch(forgetTidyReceiptAsync()),
      })
    : null;
  const duplicatesNotice = duplicatesOffered
    ? duplicatesNoticeOf(state, {
        online,
        onUndo: () => void dispatch(undoDuplicatesAsync()),
        onShowSkipped: () => void dispatch(driveActions.duplicatesSkippedShown()),
        onDismiss: () => void dispatch(forgetDuplicatesReceiptAsync()),
      })
    : null;
  return { tidyOffered, duplicatesOffered, tidyNotice, duplicatesNotice };
}

/**
 * Decides where files may be dropped and passes them on to `useDriveDrops`. Without a folder, the
 * target is the open location.
 */
function useFolderUploads(state: DriveState, { online, write }: { online: boolean; write: boolean }) {
  const { account, transfers, location } = state;
  const { pendingDrops, uploadDropped } = useDriveDrops(account, transfers);
  const role = selectFolderRole(state);
  const canUpload = online && write && canEditRole(role);
  // For a folder row, the role of that folder decides, not the role in the open folder, because
  // the two can differ.
  const canDropInto = (folder?: DriveItem | null): boolean => {
    if (!isDesktopBuild) return false;
    if (!folder) return canUpload;
    // The location must be a folder, because `drop` takes the drive ID from the location even when
    // the files go into a row.
    return online && write && location.kind === 'folder' && !folder.deleted_at && canEditRole(folder.role);
  };
  const drop = async (files: File[], folder?: DriveItem | null): Promise<void> => {
    // Checked again here, so a drop does nothing if the target doesn't allow it, whatever the
    // caller has checked.
    if (!canDropInto(folder)) return;
    await uploadDropped(files, { driveId: location.driveId, parentId: folder ? folder.id : location.parentId });
  };
  return { role, canUpload, canDropInto, drop, pendingDrops };
}

function usePreviewSteps(state: DriveState, online: boolean, open: DrivePanelModel['openPreview']) {
  const { previewOpen, detail, detailVisible } = state;
  // The files are only collected while a preview is open, because a folder may contain thousands of them.
  const previewFiles = previewOpen ? previewFilesOf(state) : noFiles;
  // Stays -1 when there is no detail or when the shown file isn't among the collected files.
  // Stepping is then impossible.
  const previewIndex = detail ? previewFiles.findIndex((file) => isSameItem(file, detail)) : -1;
  const stepPreview = (by: -1 | 1): void => {
    // Without the check for -1, a step forward would compute -1 + 1 = 0 and open the first file.
    // At either end, the index is outside the array, for example 3 of three files, which gives
    // undefined and no step.
    const next = online && previewIndex >= 0 ? previewFiles[previewIndex + by] : undefined;
    if (next) void open(next, detailVisible);
  };
  return { previewFiles, previewIndex, stepPreview };
}

export function useDrivePanelController(): DrivePanelModel {
  const dispatch = useDispatch<AppDispatch>();
  // Because of this comparison, `scrollTop` and `focusedId` in `state` can be out of date. Code
  // that needs their current values must read them from the store.
  const state = useSelector(({ drive }: RootState) => drive, isSameButForPosition);
  const actionAccess = useSelector(driveActionAccess, shallowEqual);
  const { online, edit, chat, zip } = actionAccess;
  const commands = useMemo(() => drivePanelCommands(dispatch), [dispatch]);
  const details = useDriveDetails(state.detailVisible ? state.detail?.id : undefined);
  // `rememberOpener` is kept out of the model. Only `useItemActions` gets it, through the complete
  // `details`.
  const { rememberOpener: _own, ...shownDetails } = details;
  const layout = useDriveLayout();
  useDriveLoads(state, online);
  // Some hooks are called inside this object, so their order is part of the order of hooks and
  // none of them may become conditional. If two parts have a member with the same name, the later
  // one wins.
  return {
    state,
    page: selectDrivePage(state),
    online,
    actionAccess,
    editEnabled: edit,
    chatEnabled: chat,
    zipEnabled: zip,
    revealLabel: driveText(platform.env.isMac ? 'show_in_finder' : 'show_in_folder'),
    uploadCopies: isDriveDuplicatesAvailable(state.config) ? state.duplicates.uploads : noCopies,
    ...layout,
    ...commands,
    ...shownDetails,
    ...useItemActions(state.account, details),
    ...useFolderUploads(state, actionAccess),
    ...usePreviewSteps(state, online, details.openPreview),
    ...useReceiptNotices(state, online),
    ...useLatestVersion(state),
  };
}

/*
 * Draws each dialog of the drive in one shared frame and decides what its main button does. The
 * dialog's kind selects the title, the body and a main action, and the action's `isPossible` and
 * the model's `busy` together control both the button and the form. Typed names, the note and the
 * chosen folder are kept here, because the fields in the body change them and the main action
 * sends them. Closing passes through two guards that ask before unsaved sharing input is lost. The
 * state lasts as long as the component is mounted, so the parent has to mount it anew for another
 * kind of dialog.
 */
import { Button } from '@mantine/core';
import { useState } from 'react';
import { DiscardChangesDialog } from '../../foundation/controls/DiscardChangesDialog';
import { Spinner } from '../../foundation/controls/Spinner';
import { useDiscardGuard } from '../../foundation/controls/useDiscardGuard';
import { usePendingNameGuard } from '../../foundation/searching/pendingName';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import { DriveFolderPicker } from '../picker/DriveFolderPicker';
import type { FolderChoice } from '../picker/folderChoice';
import { DriveSharingDialog } from '../sharing/DriveSharingDialog';
import { orderPickerDrives } from '../state/driveRules';
import type { DriveDialog, DriveState } from '../state/driveState';
import { DriveIcon } from '../text/DriveIcon';
import { DriveWarning } from '../text/DriveWarning';
import { driveIconName } from '../text/driveIconName';
import { driveText } from '../text/driveText';
import { DriveDialogFrame } from './DriveDialogFrame';
import styles from './DriveItemDialog.module.css';
import { DriveVersionHistory } from './DriveVersionHistory';
import { ItemNameField } from './ItemNameField';
import { UploadVersionForm } from './UploadVersionForm';

const MOST_NAME_CHARS = 255;

/**
 * The `Record` type makes a new kind of dialog a compile error until it has an icon and a title
 * here.
 */
const faces: Record<DriveDialog, readonly [icon: string, titleId: string]> = {
  newFolder: ['folder-plus', 'new_folder'],
  rename: ['pen', 'rename'],
  trash: ['trash-can', 'trash'],
  move: ['folder-arrow-up', 'move'],
  copy: ['copy', 'copy'],
  share: ['users', 'share'],
  versions: ['clock-rotate-left', 'versions'],
  uploadVersion: ['cloud-arrow-up', 'upload_new_version'],
};

/**
 * What the submit button shows and does. `run` doesn't check `isPossible` itself, so callers have
 * to do that first.
 */
interface MainAction {
  labelId: string;
  isDanger?: boolean;
  isPossible: boolean;
  run: () => unknown;
}

/**
 * Returns the working copy to upload, which is a file that the user has edited in another app. In this dialog,
 * `selected` contains its ID.
 */
const uploadedCopy = ({ copies, selected }: DriveState) => copies.find(({ id }) => id === selected[0]);

/**
 * Used for the main button and for the form, so that both agree on whether an upload is allowed.
 */
const canUploadVersions = ({ online, editEnabled, actionAccess }: DrivePanelModel) =>
  online && editEnabled && actionAccess.write;

export function DriveItemDialog({ model, dialog }: { model: DrivePanelModel; dialog: DriveDialog }) {
  const { state, manage } = model;
  const { busy, detail, drives, location, myDriveId, actionError } = state;
  /** Null until the user types. Until then, the rename dialog shows the item's current name. */
  const [typedName, setName] = useState<string | null>(null);
  // With `??`, a field that the user has emptied stays empty. With `||`, the old name would return
  // as soon as the last character was deleted.
  const name = typedName ?? (dialog === 'rename' && detail ? detail.name : '');
  const copy = uploadedCopy(state);
  // Starts with the note of an earlier attempt, for example one that ended in a conflict. Later
  // changes of `copy.note` don't replace what the user has typed.
  const [note, setNote] = useState(copy?.note ?? '');
  /** Set when the user saves the edited copy as a new file. Null when they upload it as a new version. */
  const [newFileName, setNewFileName] = useState<string | null>(null);
  // `allowed` starts as false, so moving, copying and saving as a new file stay disabled until a
  // folder picker reports a suitable folder through `setChoice`.
  const [choice, setChoice] = useState<FolderChoice>({
    driveId: location.driveId,
    parentId: null,
    item: null,
    allowed: false,
  });
  /** The person for whom the user has chosen another role without clicking "Update". */
  const [changedMember, setChangedMember] = useState('');
  const roleGuard = useDiscardGuard(changedMember !== '', { resetKey: dialog });
  const closeNow = () => roleGuard.requestDiscard(() => model.dialog(null));
  // `close` asks about a typed but not added person first, then `closeNow` asks about an unsaved
  // role, and only then does the model close the dialog. All ways of closing must use `close`,
  // because `model.dialog(null)` would skip both questions.
  const { onNamed, close, discardDialogProps } = usePendingNameGuard(closeNow, dialog);
  const isSavingAs = newFileName !== null;
  const { driveId, parentId } = choice;
  const trimmedName = name.trim();
  const hasName = trimmedName !== '';

  const uploadVersion = (): MainAction | null => {
    // In a conflict there is no main button, so that Enter can't replace the newer version by
    // accident. The form offers the choices instead. Once the user saves as a new file, nothing is
    // replaced, and the button returns.
    if (copy?.status === 'conflict' && !isSavingAs) return null;
    const canStart = copy !== undefined && copy.status !== 'uploading' && canUploadVersions(model);
    const fileName = newFileName?.trim();
    // Null for a blank name as well as for a new version. `isPossible` tells the two apart with
    // `isSavingAs`, so a blank name can't turn "save as" into an upload of a new version.
    const saveAs = fileName ? { driveId, parentId, name: fileName } : null;
    return {
      labelId: isSavingAs ? 'save_as_new' : 'upload_new_version',
      isPossible: canStart && (!isSavingAs || (choice.allowed && saveAs !== null)),
      // `false` means that a newer version in the drive is not replaced.
      run: () => copy && model.uploadVersion(copy.id, note, false, saveAs),
    };
  };
  const place = { driveId, parentId };
  // Functions, so that only the action of the open dialog is built.
  const mainActions: Record<DriveDialog, () => MainAction | null> = {
    newFolder: () => ({
      labelId: 'new_folder',
      isPossible: hasName,
      run: () => manage('newFolder', { name: trimmedName }),
    }),
    rename: () => ({ labelId: 'rename', isPossible: hasName, run: () => manage('rename', { name: trimmedName }) }),
    trash: () => ({ labelId: 'move_trash', isDanger: true, isPossible: true, run: () => manage('trash') }),
    move: () => ({ labelId: 'move_here', isPossible: choice.allowed, run: () => manage('move', place) }),
    copy: () => ({ labelId: 'copy_here', isPossible: choice.allowed, run: () => manage('copy', place) }),
    // Sharing and the version history have their own buttons in the body. Without a main action,
    // the frame also draws no form around them.
    share: () => null,
    versions: () => null,
    uploadVersion,
  };
  const main = mainActions[dialog]();
  // `busy` blocks a second run while the first one is still going.
  const canRun = main?.isPossible === true && !busy;

  const drawBody = () => {
    switch (dialog) {
      case 'newFolder':
      case 'rename':
        return <ItemNameField value={name} maxLength={MOST_NAME_CHARS} disabled={busy} onChange={setName} />;
      case 'trash':
        return <p>{driveText('trash_question')}</p>;
      case 'move':
        // An item can be moved only within its own drive, so the picker gets just that drive.
        // `excludedId` is the item itself, because a folder can't be moved into itself.
        return (
          <DriveFolderPicker
            drives={drives.filter(({ id }) => id === detail?.drive_id)}
            initialDriveId={detail?.drive_id ?? null}
            excludedId={detail?.id}
            sameDriveId={detail?.drive_id}
            onChange={setChoice}
          />
        );
      // Unlike a move, a copy can go to another drive, so the picker gets all drives and starts in
      // the item's own.
      case 'copy': {
        const from = detail?.drive_id ?? location.driveId;
        return (
          <DriveFolderPicker
            drives={orderPickerDrives(drives, myDriveId, from)}
            initialDriveId={from}
            onChange={setChoice}
          />
        );
      }
      case 'share':
        return <DriveSharingDialog model={model} onNamed={onNamed} onNewRole={setChangedMember} />;
      case 'versions':
        return <DriveVersionHistory model={model} />;
      case 'uploadVersion':
        // The copy can be missing, for example when its ID is no longer in `copies`. The body is
        // then empty, and `canStart` keeps the button disabled.
        return (
          copy && (
            <UploadVersionForm
              model={model}
              copy={copy}
              canUpload={canUploadVersions(model)}
              note={note}
              newFileName={newFileName}
              onNote={setNote}
              onNewFileName={setNewFileName}
              onChoice={setChoice}
            />
          )
        );
    }
  };

  const [icon, titleId] = faces[dialog];
  // A new folder has no item yet, and an upload is about the edited copy, so these two dialogs
  // don't show the name of `detail`.
  const isOfItem = dialog !== 'newFolder' && dialog !== 'uploadVersion';
  // `hasText` protects typed text from a click outside the dialog. In the rename dialog, the
  // unchanged name "Plan.docx" equals `detail.name` and doesn't count, but "Plan 2.docx" does.
  // `onSubmit` checks `canRun` again, because a form can be submitted without its button.
  return (
    <DriveDialogFrame
      icon={icon}
      title={driveText(isSavingAs ? 'save_as_new' : titleId)}
      size={dialog === 'share' ? 'lg' : 'md'}
      isBusy={busy}
      isBlocked={state.accessLoading}
      hasText={note !== '' || isSavingAs || (hasName && name !== detail?.name)}
      hasFocusField={dialog === 'newFolder' || dialog === 'rename'}
      onSubmit={main ? () => void (canRun && main.run()) : undefined}
      onClose={close}
      footer={
        <>
          <Button variant="default" disabled={busy} onClick={close}>
            {driveText(dialog === 'share' || dialog === 'versions' ? 'close' : 'cancel')}
          </Button>
          {main && (
            <Button
              type="submit"
              color={main.isDanger ? 'red' : undefined}
              disabled={!canRun}
              leftSection={busy && <Spinner size={16} />}
            >
              {driveText(main.labelId)}
            </Button>
          )}
        </>
      }
    >
      {isOfItem && detail && (
        <p className={styles.item}>
          <DriveIcon name={driveIconName(detail)} />
          <strong dir="auto" title={detail.name}>
            {detail.name}
          </strong>
        </p>
      )}
      {actionError && <DriveWarning>{actionError}</DriveWarning>}
      {drawBody()}
      <DiscardChangesDialog {...discardDialogProps} />
      <DiscardChangesDialog {...roleGuard.discardDialogProps} />
    </DriveDialogFrame>
  );
}

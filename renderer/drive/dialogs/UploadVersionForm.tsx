/*
 * Lets the user add a change note to an edited working copy and decide how it goes back to the
 * drive. The value of newFileName steers the form: while it is null, a copy in conflict shows the
 * possible choices, and as soon as it is a string, a name field and a folder picker take their
 * place. Note, name and folder belong to the parent, which receives each change through a
 * callback. The conflict choices act on the panel model directly, except saving as a new file,
 * which only sets the name.
 */
import { Button, Textarea } from '@mantine/core';
import { cutText } from '../../../common/cutText';
import type { WorkingCopy } from '../../../common/driveHostRecords';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import { DriveFolderPicker } from '../picker/DriveFolderPicker';
import type { FolderChoice } from '../picker/folderChoice';
import { orderPickerDrives } from '../state/driveRules';
import type { DriveItem } from '../state/driveState';
import { DriveIcon } from '../text/DriveIcon';
import { DriveWarning } from '../text/DriveWarning';
import { driveText } from '../text/driveText';
import { formatDriveDate } from '../text/formatDriveDate';
import itemStyles from './DriveItemDialog.module.css';
import { ItemNameField } from './ItemNameField';
import styles from './UploadVersionForm.module.css';

const MOST_NOTE_CHARS = 2000;
/**
 * Passed both to cutText for the proposed name and to the name field, so the proposal and later
 * typing follow the same limit.
 */
const MOST_NAME_CHARS = 250;

interface UploadVersionFormProps {
  model: DrivePanelModel;
  copy: WorkingCopy;
  /**
   * Read only by the conflict choices that lead to an upload. Opening the latest version and
   * saving the copy do not depend on it.
   */
  canUpload: boolean;
  note: string;
  /** Set when the user saves the edited copy as a new file. Null when they upload it as a new version. */
  newFileName: string | null;
  onNote: (note: string) => void;
  /**
   * Called first with the proposed name, which turns null into a string and so replaces the
   * conflict choices, then on each edit. An emptied field passes an empty string, which is not
   * null, so the field stays.
   */
  onNewFileName: (name: string) => void;
  /**
   * Handed to the folder picker, so it is not called while newFileName is null.
   */
  onChoice: (choice: FolderChoice) => void;
}

/** For example "Version 4 · Priya · Mar 1, 2026, 8:05 PM". */
function describeLatest(latest: DriveItem): string {
  const { version_number, current_version_id, updated_by_name, owner_name, updated_at } = latest;
  // With version_number null and current_version_id 7 this gives "Version 7". A version number of
  // 0 would be kept, because ?? skips only null and undefined.
  const version = `${driveText('version')} ${version_number ?? current_version_id ?? ''}`;
  // Unlike ?? above, || also skips an empty name, so the text does not end up with a gap between
  // two separators.
  const author = updated_by_name || owner_name || driveText('unnamed_person');
  return [version, author, formatDriveDate(updated_at)].join(' · ');
}

/**
 * Shown when the file in the drive has changed while the user was editing a copy in another app. The user decides what
 * happens to the copy.
 */
function Conflict({ model, copy, canUpload, note, onNewFileName }: UploadVersionFormProps) {
  // latestVersion and latestError are tested separately. While both are empty, the warning and the
  // four buttons still appear.
  const { state, online, latestVersion, latestError } = model;
  return (
    <>
      <DriveWarning>{driveText('version_conflict')}</DriveWarning>
      {latestVersion && <p className={styles.latest}>{describeLatest(latestVersion)}</p>}
      {latestError && <DriveWarning>{latestError}</DriveWarning>}
      <div className={styles.choices}>
        <Button
          variant="default"
          disabled={state.busy || !canUpload}
          onClick={() => onNewFileName(cutText(copy.name, MOST_NAME_CHARS))}
        >
          {driveText('save_as_new')}
        </Button>
        <Button variant="default" disabled={!online} onClick={() => model.openLatest(copy)}>
          {driveText('open_latest')}
        </Button>
        <Button variant="default" onClick={() => void model.saveCopy(copy.id)}>
          {driveText('save_copy')}
        </Button>
        <Button
          variant="light"
          color="red"
          disabled={state.busy || !canUpload}
          onClick={() => void model.uploadVersion(copy.id, note, true)}
        >
          {driveText('upload_anyway')}
        </Button>
      </div>
    </>
  );
}

/** A form to upload a file that the user has edited in another app. */
export function UploadVersionForm(props: UploadVersionFormProps) {
  // The props are taken apart here and not in the parameter list, because Conflict receives the
  // same object whole.
  const { model, copy, note, newFileName, onNote, onNewFileName, onChoice } = props;
  const { drives, myDriveId, busy } = model.state;
  return (
    <>
      <p className={itemStyles.item}>
        <DriveIcon name="file-pen" />
        <strong dir="auto" title={copy.name}>
          {copy.name}
        </strong>
      </p>
      <Textarea
        dir="auto"
        autosize
        minRows={2}
        maxRows={6}
        label={driveText('change_note')}
        maxLength={MOST_NOTE_CHARS}
        readOnly={busy}
        value={note}
        onChange={({ currentTarget }) => onNote(currentTarget.value)}
      />
      {copy.status === 'conflict' && newFileName === null && <Conflict {...props} />}
      {newFileName !== null && (
        <>
          <ItemNameField
            isLate
            value={newFileName}
            maxLength={MOST_NAME_CHARS}
            disabled={busy}
            onChange={onNewFileName}
          />
          <DriveFolderPicker
            drives={orderPickerDrives(drives, myDriveId, copy.driveId)}
            initialDriveId={copy.driveId}
            onChange={onChoice}
          />
        </>
      )}
    </>
  );
}

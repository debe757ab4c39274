/*
 * Shows the draft that the store holds in `backupDialog`, and renders nothing while there is none.
 * Choosing a time or a person dispatches a partial change to that draft, so no copy is kept in the
 * component. Saving passes no values: `saveBackupAsync` reads the draft from the store, then
 * either closes the dialog or puts an error into the draft, which appears here as an alert. While
 * a save is running, the fields, the buttons and the ways to close the dialog are locked.
 */
import { Alert, Button } from '@mantine/core';
import { useDispatch, useSelector } from 'react-redux';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import type { AppDispatch } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { selectBackupDialog } from '../composerSelectors';
import { backupDialogChanged } from '../composerSlice';
import styles from './BackupPerson.module.css';
import { BackupPersonPicker } from './BackupPersonPicker';
import { BackupWaitSelect } from './BackupWaitSelect';
import { closeBackupDialog, saveBackupAsync } from './backupActions';

/** Dialog for choosing the backup person of a message that was already sent. */
export function ChooseBackupModal() {
  const dispatch = useDispatch<AppDispatch>();
  const dialog = useSelector(selectBackupDialog);
  // The comparison yields false, not undefined, when no dialog is open, since this line also runs
  // then.
  const saving = dialog?.saving === true;
  // Must be called before the return below, because React requires the same hooks in each render,
  // whether or not the dialog is open.
  useReturnFocus();
  if (!dialog) return null;
  const { roomId, person, minutes, error } = dialog;
  // `closeBackupDialog` checks the store again and does nothing during a save, so a close request
  // that arrives despite the locked controls can't discard the draft.
  const close = () => dispatch(closeBackupDialog());
  // The save button needs a chosen person, and `saveBackupAsync` refuses a draft without one as
  // well. The picker's own hint is turned off, because the same text stands permanently below it,
  // where it can be read without opening the popover.
  return (
    <Dialog
      opened
      onClose={close}
      returnFocus={false}
      // Lets the list of found users extend beyond the dialog.
      styles={{ content: { overflow: 'visible' } }}
      data-testid="choose-backup-modal"
      closeOnEscape={!saving}
      closeOnClickOutside={!saving}
      withCloseButton={!saving}
      title={<span id="choose-backup-title">{translator.__('chat_choose_backup_title')}</span>}
    >
      <div className={styles.dialog}>
        {error && (
          <Alert color="red" p="sm" role="alert" data-testid="backup-dialog-error">
            {error}
          </Alert>
        )}
        <p>{translator.__('chat_choose_backup_intro')}</p>
        <div className={styles.row}>
          <label htmlFor="choose-backup-wait">{translator.__('chat_backup_if_not_confirmed')}</label>
          <BackupWaitSelect
            id="choose-backup-wait"
            testId="backup-dialog-wait"
            minutes={minutes}
            disabled={saving}
            onChange={(chosen) => dispatch(backupDialogChanged({ minutes: chosen }))}
          />
        </div>
        <div className={styles.row}>
          <b>{translator.__('chat_backup_tell_label')}</b>
          <BackupPersonPicker
            id="choose-backup-person"
            testId="backup-dialog-person"
            roomId={roomId}
            person={person}
            disabled={saving}
            showHint={false}
            onChange={(chosen) => dispatch(backupDialogChanged({ person: chosen }))}
          />
          <small>{translator.__('chat_backup_not_in_conversation')}</small>
        </div>
      </div>
      <div className={dialogStyles.buttons}>
        <Button variant="default" disabled={saving} onClick={close}>
          {translator.__('cancel_word')}
        </Button>
        <Button
          disabled={saving || !person}
          data-testid="backup-dialog-save"
          onClick={() => void dispatch(saveBackupAsync())}
        >
          {translator.__(saving ? 'chat_saving' : 'chat_save_backup')}
        </Button>
      </div>
    </Dialog>
  );
}

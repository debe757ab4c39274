/*
 * Draws the dialog for logging an activity, with its state and actions supplied by the parent. The
 * account list marks the note's linked account, which may differ from the selected one. Logging
 * needs a selection, and while it runs the dialog can be neither closed nor submitted again.
 */
import { Button } from '@mantine/core';
import { ReturnFocus } from '../../foundation/controls/ReturnFocus';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import { AccountChoice, type AccountChoiceProps } from './AccountChoice';
import styles from './account.module.css';

/**
 * The linked id serves just for the mark in the list; the activity goes to the account in
 * selectedId.
 */
interface LogActivityModalViewProps extends AccountChoiceProps {
  isOpen: boolean;
  linkedAccountId: Id | null;
  onLog: () => void;
  onClose: () => void;
}

export function LogActivityModalView(props: LogActivityModalViewProps) {
  const { isOpen, linkedAccountId, selectedId, busy, onLog, onClose } = props;
  return (
    <Dialog
      opened={isOpen}
      title={translator.__('ai_notepad_log_activity')}
      closeButtonProps={{ disabled: busy }}
      onClose={() => !busy && onClose()}
    >
      <ReturnFocus />
      <p className={styles.intro}>{translator.__('ai_notepad_log_activity_intro')}</p>
      <AccountChoice {...props} linkedId={linkedAccountId} linkedMark="of note" />
      <div className={dialog.buttons}>
        <Button variant="default" disabled={busy} onClick={onClose}>
          {translator.__('ai_notepad_cancel')}
        </Button>
        <Button loading={busy} disabled={busy || selectedId === null} onClick={onLog}>
          {translator.__('ai_notepad_log_activity_submit')}
        </Button>
      </div>
    </Dialog>
  );
}

/*
 * Confirmation dialog that leaves its open state, its message and the actual removal to the
 * parent. Closing it has the same effect as the cancel button.
 */
import { Button } from '@mantine/core';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';

interface RemoveAccessDialogProps {
  isOpen: boolean;
  /** Says what the user loses access to. */
  message: string;
  /**
   * Shows the loading state on the red button, which also blocks further clicks on it. Cancelling
   * stays possible meanwhile.
   */
  busy?: boolean;
  onConfirm: () => void;
  onCancel: () => void;
}

/** Asks users before they remove their own access to a note or a notebook. */
export function RemoveAccessDialog({ isOpen, message, busy = false, onConfirm, onCancel }: RemoveAccessDialogProps) {
  // The cancel button is marked for the initial focus, so that a stray Enter key doesn't remove
  // the access.
  return (
    <Dialog opened={isOpen} onClose={onCancel} title={translator.__('ai_notepad_leave_title')}>
      <div className={dialog.body}>{message}</div>
      <div className={dialog.buttons}>
        <Button variant="default" data-autofocus onClick={onCancel}>
          {translator.__('ai_notepad_cancel')}
        </Button>
        <Button color="red" loading={busy} onClick={onSingleClick(onConfirm)}>
          {translator.__('ai_notepad_leave_action')}
        </Button>
      </div>
    </Dialog>
  );
}

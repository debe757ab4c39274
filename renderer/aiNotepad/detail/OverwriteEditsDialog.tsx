/*
 * Confirmation dialog that keeps no state of its own: the parent supplies the message and the
 * button label and decides when it is open. Closing the dialog counts as cancelling.
 */
import { Button } from '@mantine/core';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';

interface OverwriteEditsDialogProps {
  isOpen: boolean;
  message: string;
  confirmLabel: string;
  /**
   * Confirming doesn't close the dialog here; it stays until the parent sets `isOpen` to false.
   */
  onConfirm: () => void;
  onCancel: () => void;
}

/** Asks before the AI replaces the user's changes. */
export function OverwriteEditsDialog({
  isOpen,
  message,
  confirmLabel,
  onConfirm,
  onCancel,
}: OverwriteEditsDialogProps) {
  // `data-autofocus` is on the cancel button, so that the harmless choice has the focus at first.
  return (
    <Dialog opened={isOpen} onClose={onCancel} title={translator.__('ai_notepad_overwrite_title')}>
      <div className={dialog.body}>
        <p>{message}</p>
        {translator.__('ai_notepad_overwrite_history')}
      </div>
      <div className={dialog.buttons}>
        <Button variant="default" data-autofocus onClick={onCancel}>
          {translator.__('ai_notepad_cancel')}
        </Button>
        <Button onClick={onSingleClick(onConfirm)}>{confirmLabel}</Button>
      </div>
    </Dialog>
  );
}

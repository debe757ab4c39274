import { Button } from '@mantine/core';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';

interface RecorderConfirmDialogProps {
  isOpen: boolean;
  title: string;
  body: string;
  confirmLabel: string;
  onConfirm: () => void;
  onCancel: () => void;
}

/** A small question before something is deleted, for a view that holds it itself. */
export function RecorderConfirmDialog(props: RecorderConfirmDialogProps) {
  const { isOpen, title, body, confirmLabel, onConfirm, onCancel } = props;
  return (
    <Dialog opened={isOpen} size="sm" centered title={title} onClose={onCancel}>
      <div className={dialog.body}>{body}</div>
      <div className={dialog.buttons}>
        <Button variant="default" data-autofocus onClick={onCancel}>
          {translator.__('cancel_word')}
        </Button>
        <Button color="red" onClick={onSingleClick(onConfirm)}>
          {confirmLabel}
        </Button>
      </div>
    </Dialog>
  );
}

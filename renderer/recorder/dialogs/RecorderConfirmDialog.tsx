/*
 * Asks the user to confirm an action and reports the answer through `onConfirm` or `onCancel`. It
 * holds no state: the parent opens and closes it with `isOpen` and sets `busy` while the action
 * runs. The keyboard focus starts on Cancel, so that pressing Enter at once doesn't carry out the
 * action.
 */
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
  /** True for an action that can't be undone. Its button is red. */
  danger?: boolean;
  /**
   * Disables Cancel and shows a loader on the other button, which also blocks further clicks on
   * it.
   */
  busy?: boolean;
  onConfirm: () => void;
  onCancel: () => void;
}

export function RecorderConfirmDialog(props: RecorderConfirmDialogProps) {
  const { isOpen, title, body, confirmLabel, danger = false, busy = false, onConfirm, onCancel } = props;
  return (
    <Dialog opened={isOpen} size="sm" centered title={title} onClose={onCancel}>
      <div className={dialog.body}>{body}</div>
      <div className={dialog.buttons}>
        <Button variant="default" data-autofocus disabled={busy} onClick={onCancel}>
          {translator.__('cancel_word')}
        </Button>
        <Button color={danger ? 'red' : undefined} loading={busy} onClick={onSingleClick(onConfirm)}>
          {confirmLabel}
        </Button>
      </div>
    </Dialog>
  );
}

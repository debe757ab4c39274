/*
 * Asks the user to confirm that a message is to be deleted. The dialog is open for as long as it
 * is rendered, so the parent has to remove it in both callbacks.
 */
import { Button } from '@mantine/core';
import { useReturnFocus } from '../../../foundation/controls/useReturnFocus';
import { Dialog } from '../../../foundation/dialogs/Dialog';
import dialogStyles from '../../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../../foundation/text/translator';
import styles from './notices.module.css';

interface DeleteMessageDialogProps {
  /**
   * An empty text leaves out the whole quote, including its bar.
   */
  preview: string;
  onCancel: () => void;
  onConfirm: () => void;
}

export function DeleteMessageDialog({ preview, onCancel, onConfirm }: DeleteMessageDialogProps) {
  useReturnFocus();
  // A click outside doesn't close the dialog. `data-autofocus` puts the initial focus on the
  // cancel button, so pressing Enter right away deletes nothing.
  return (
    <Dialog opened onClose={onCancel} closeOnClickOutside={false} title={translator.__('delete_message_confirm_title')}>
      {preview && (
        <blockquote className={styles.quote} dir="auto">
          <span className={styles.quoteBar} data-testid="delete-message-quote-bar" />
          {preview}
        </blockquote>
      )}
      <p className={styles.question}>{translator.__('delete_message_confirm_body')}</p>
      <div className={dialogStyles.buttons}>
        <Button variant="default" data-autofocus onClick={onCancel}>
          {translator.__('cancel_word')}
        </Button>
        <Button color="red" onClick={onConfirm}>
          {translator.__('delete_word')}
        </Button>
      </div>
    </Dialog>
  );
}

import { Button } from '@mantine/core';
import { Dialog } from '../dialogs/Dialog';
import styles from '../dialogs/Dialog.module.css';
import { translator } from '../text/translator';

export interface DiscardChangesDialogProps {
  isOpen: boolean;
  title: string;
  message: string;
  onCancel: () => void;
  onDiscard: () => void;
}

/** Asks before something written is lost. */
export function DiscardChangesDialog({ isOpen, title, message, onCancel, onDiscard }: DiscardChangesDialogProps) {
  return (
    <Dialog opened={isOpen} onClose={onCancel} title={title}>
      <div className={styles.body}>{message}</div>
      <div className={styles.buttons}>
        <Button variant="default" data-autofocus onClick={onCancel}>
          {translator.__('chat_keep_editing')}
        </Button>
        <Button color="red" onClick={onDiscard}>
          {translator.__('home_discard_confirm')}
        </Button>
      </div>
    </Dialog>
  );
}

/*
 * Asks for confirmation before changes are thrown away. The dialog keeps no state: the parent
 * controls `isOpen`, and closing the dialog counts as cancelling, so only the red button leads to
 * `onDiscard`. `data-autofocus` is on the cancelling button, so that the focus starts on the
 * choice that loses nothing.
 */
import { Button } from '@mantine/core';
import { Dialog } from '../dialogs/Dialog';
import styles from '../dialogs/Dialog.module.css';
import { translator } from '../text/translator';

export interface DiscardChangesDialogProps {
  isOpen: boolean;
  title: string;
  message: string;
  /** The text of the button, if "Discard changes" would be too general. */
  discardLabel?: string | undefined;
  onCancel: () => void;
  onDiscard: () => void;
}

export function DiscardChangesDialog(props: DiscardChangesDialogProps) {
  const { isOpen, title, message, discardLabel, onCancel, onDiscard } = props;
  return (
    <Dialog opened={isOpen} onClose={onCancel} title={title}>
      <div className={styles.body}>{message}</div>
      <div className={styles.buttons}>
        <Button variant="default" data-autofocus onClick={onCancel}>
          {translator.__('chat_keep_editing')}
        </Button>
        <Button color="red" onClick={onDiscard}>
          {discardLabel ?? translator.__('home_discard_confirm')}
        </Button>
      </div>
    </Dialog>
  );
}
